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

// In a file that the model knows, the agent also replaces what resembles the old text. Here that would be "two".
test('lets no edit of blanks replace a line with text', async () => {
  const folder = temporaryFolder();
  writeFileSync(`${folder}/a`, 'one\n\ntwo\n\nthree\n');
  const hooks = await plugin({ directory: folder }, {});
  const call = { sessionID: 'chat', args: { filePath: 'a', oldString: '  \n\n', newString: '\n\n' } };
  await hooks['tool.execute.after']({ tool: 'write', ...call }, { metadata: {} });
  await assert.rejects(hooks['tool.execute.before']({ tool: 'edit', ...call }, call), /a does not hold this/);
});

test('finds the place of an edit whose blanks are not those of the file', async () => {
  const folder = temporaryFolder();
  const hooks = await plugin({ directory: folder }, {});
  const edit = async (content, oldString, newString, more) => {
    writeFileSync(`${folder}/a`, content);
    const args = { filePath: 'a', oldString, newString, ...more };
    await hooks['tool.execute.before']({ tool: 'edit', sessionID: 'chat' }, { args });
    return [args.oldString, args.newString];
  };
  const text = 'one \n\ttwo  \n\tthree\n    \n\tfour\u00a0!\t';
  for (const [oldString, newString, ...told] of [
    // A line that stays keeps its blanks.
    ['\ttwo\n\tthree\n', '\ttwo\n\t3\n', '\ttwo  \n\tthree\n', '\ttwo  \n\t3\n'],
    ['three\n\n\tfour !', '3\n\n\tfour !', 'three\n    \n\tfour\u00a0!', '3\n    \n\tfour\u00a0!'],
    ['\n\tfour !\n', '', '    \n\tfour\u00a0!\t', ''],
    ['\n\ttwo', '\n\t2', '\n\ttwo', '\n\t2'],
    ['\t\n\tfour !', '\t\n\t4 !', '    \n\tfour\u00a0!', '    \n\t4 !'],
    ['  \n\tthree', '\n\tthree', '  \n\tthree', '\n\tthree'],
  ])
    for (const ends of ['\n', '\r\n'])
      assert.deepEqual(await edit(text.replaceAll('\n', ends), oldString, newString), told);
  assert.deepEqual(await edit('  a\n  b\na \nb\n', 'a\nb', 'c'), ['a \nb', 'c']);
  assert.deepEqual(await edit('a  \nb\na\n', 'a\nb\na', 'a\nc\na'), ['a  \nb\na', 'a  \nc\na']);
  const everywhere = { replaceAll: true };
  assert.deepEqual(await edit('a \nb\na \nb\n', 'a\nb', 'c', everywhere), ['a \nb', 'c']);
  assert.deepEqual(await edit('a  \nb\n', '  \n', '\\\n', everywhere), ['  \n', '\\\n']);
  assert.deepEqual(await edit('a\r\nb', '\r', '', everywhere), ['\r', '']);
  assert.deepEqual(await edit('a a', 'a', "'$' $1 $$", everywhere), ['a', "'$$' $1 $$$"]);
  // Where lines end in two ways, the agent finds only whole ones, and leaves the last line end.
  assert.deepEqual(await edit('a\r\n  b \nc\n\nd\n', 'b\nc\n', 'c\n'), ['  b \nc\n\nd', '  c\n\nd']);
  assert.deepEqual(await edit('a\r\nb;\nb\n', 'b\n', 'c\n'), ['b;\nb\n', 'b;\nc']);
  assert.deepEqual(await edit('a\r\nb\nc\n', 'b\nc\n', ''), ['a\nb\nc\n', 'a']);

  // The agent would change the first block that resembles the old text, or put the new one between all letters.
  for (const [content, oldString, reason, more] of [
    [text, '  two\n  three', /a does not hold this/],
    ['a\r\nb', '\t', /a does not hold this/, everywhere],
    ['a \nb\na \nb\n', 'a\nb', /more than once/],
    ['a\na \na\n', 'a\na', /more than once/],
    ['0, 0, 0', '0, 0', /more than once/],
    ['a};\na}', 'a}\n', /more than once/],
    ['a};\na}', 'a}\n', /more than once/, everywhere],
    ['a\nb\na \nb\n', 'a\nb', /more than once.* not all have the same/],
    ['a\nb\na \nb\n', 'a\nb', /more than once.* not all have the same/, everywhere],
    ['a\nb\na\nb\r\n', 'a\nb', /more than once.* not all have the same/, everywhere],
    ['  a\n  b\r\na\nb\n', 'a\nb', /more than once/],
    ['a\r\nb\nc;\nb\nc\n', 'c\n', /more than once/],
  ])
    await assert.rejects(edit(content, oldString, 'c', more), reason);
});
