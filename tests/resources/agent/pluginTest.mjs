import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { test } from 'node:test';
import plugin from '../../../resources/agent/plugin.mjs';
import { temporaryFolder } from '../../local/temporaryFolder.mjs';

// A model that writes slowly gives its second call when the first has ended, and yet has not seen its result.
test('lets no reply write from memory over a file that it reads itself', async () => {
  const folder = temporaryFolder();
  writeFileSync(`${folder}/a`, 'mine\n');
  const hooks = await plugin({ directory: folder }, {});
  const begin = (tool, args) => hooks['tool.execute.before']({ tool, sessionID: 'chat' }, { args });
  const write = () => begin('write', { filePath: 'a', content: 'old\n' });

  await hooks['chat.params']({ sessionID: 'chat' });
  await begin('read', { filePath: 'a' });
  const metadata = { display: { lineStart: 1, lineEnd: 1, totalLines: 1 } };
  await hooks['tool.execute.after']({ tool: 'read', sessionID: 'chat', args: { filePath: 'a' } }, { metadata });
  await assert.rejects(write, /You have not seen all of a/);
  await hooks['chat.params']({ sessionID: 'chat' });
  await write();
});

test('says why a call was no JSON, and repeats only a short one', async () => {
  const hooks = await plugin({ directory: temporaryFolder() }, {});
  const reasonFor = async (text) => {
    const args = { error: `JSON parsing failed: Text: ${text}.\nError message: Invalid escape character d` };
    await hooks['tool.execute.before']({ tool: 'invalid', sessionID: 'chat' }, { args });
    return args.error;
  };
  assert.match(await reasonFor('{"pattern":"\\d"}'), /part by part.*"\\d".*Invalid escape character d/s);
  assert.match(await reasonFor('x'.repeat(60_000)), /^[^x]{1,300}Invalid escape character d$/);
});

test('lets no edit cut off a long line of which the model has seen a part', async () => {
  const folder = temporaryFolder();
  const line = Array.from({ length: 700 }, (_, index) => index).join(' ');
  writeFileSync(`${folder}/a`, `first\n${line}\nlast\n`);
  const hooks = await plugin({ directory: folder }, {});
  const edit = (oldString) =>
    hooks['tool.execute.before']({ tool: 'edit', sessionID: 'chat' }, { args: { filePath: 'a', oldString } });
  await assert.rejects(edit(`first\n${line.slice(0, 2000)}...\nlast`), /cut off a long line/);
  await edit(line.slice(0, 2000));
});

test('puts the blanks at the ends of lines that the model has seen into an edit', async () => {
  const folder = temporaryFolder();
  const hooks = await plugin({ directory: folder }, {});
  const edit = async (content, change, lineStart = 1) => {
    writeFileSync(`${folder}/a`, content);
    const totalLines = content.split('\n').length;
    const metadata = { display: { lineStart, lineEnd: totalLines, totalLines } };
    const args = { filePath: 'a', ...change };
    await hooks['tool.execute.before']({ tool: 'read', sessionID: 'chat' }, { args });
    await hooks['tool.execute.after']({ tool: 'read', sessionID: 'chat', args }, { metadata });
    await hooks['chat.params']({ sessionID: 'chat' });
    await hooks['tool.execute.before']({ tool: 'edit', sessionID: 'chat' }, { args });
    return [args.oldString, args.newString];
  };
  const text = 'one \n\ttwo  \n\tthree\nfour\t';
  // A line that stays keeps its blanks.
  const change = { oldString: '\ttwo\n\tthree\n', newString: '\ttwo\n\t3\n' };
  assert.deepEqual(await edit(text, change, 2), ['\ttwo  \n\tthree\n', '\ttwo  \n\t3\n']);
  assert.deepEqual(await edit(text, { oldString: 'four\n', newString: '' }, 2), ['four\t', '']);
  // Not all seen, only a part of a line, and other blanks before the lines.
  for (const oldString of ['one\n\ttwo', '\ttwo\n\tth', '  two\n  three'])
    await assert.rejects(edit(text, { oldString }, 2), /a does not hold this/);
  // The agent would change the first of them, however that is indented.
  const oldString = 'a\nb';
  assert.deepEqual(await edit('  a\n  b\na \nb\n', { oldString, newString: 'c' }), ['a \nb', 'c']);
  for (const twice of ['a \nb\na  \nb\n', '  a \nb\na \nb\n'])
    await assert.rejects(edit(twice, { oldString }), /more than once/);
  // Of two such blocks only one would change, and where the text is blank, something between all letters.
  for (const [text, oldString] of [
    ['a \nb\na  \nb\n', 'a\nb'],
    ['a\r\nb', '\t'],
  ])
    await assert.rejects(edit(text, { oldString, replaceAll: true }), /a does not hold this/);
  assert.deepEqual(await edit('a\r\nb', { oldString: '\r', newString: '', replaceAll: true }), ['\r', '']);
});
