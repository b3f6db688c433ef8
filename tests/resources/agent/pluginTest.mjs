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
