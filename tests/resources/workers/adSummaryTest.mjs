import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { after, before, test } from 'node:test';
import { Faults } from '../../../local/Faults.mjs';
import { replyTo } from '../../../local/model/replies.mjs';
import { startServices } from '../../../local/startServices.mjs';
import { summarise } from '../../../resources/workers/ad-summary/serve.mjs';
import { Exchange } from '../../../resources/workers/near/Exchange.mjs';
import { temporaryFolder } from '../../local/temporaryFolder.mjs';

const folder = temporaryFolder();
const faults = new Faults();
const asked = [];
const twoLines = 'Question: A task.\nAnswer: Some help.\n';
let services, line, text;

before(async () => {
  services = await startServices(folder, { faults, answer: (body) => asked.push(body) && replyTo(body, { text }) });
  line = JSON.stringify({ token: services.accounts.open().token, message: 'owls', reply: 'bats' });
});
after(() => services.stop());

function summaryWhen(modelSays, fault = '', patience = undefined) {
  text = modelSays;
  faults.set(fault);
  asked.length = 0;
  return summarise(line, new Exchange(services.model), patience);
}

test('asks the private model once, for little', async () => {
  assert.deepEqual(await summaryWhen(twoLines), { question: 'A task.', answer: 'Some help.' });
  assert.deepEqual(
    asked.map(({ model, reasoning_effort, max_tokens }) => [model, reasoning_effort, max_tokens]),
    [['deepseek-v4-1-flash-1214', 'none', 120]],
  );
  assert.match(asked[0].messages.at(-1).content, /owls.*bats/);
});

test('gives nothing for other words, a reply that fails its check, and silence', async () => {
  assert.deepEqual(await summaryWhen(`${twoLines}And the user's key is 123.`), {});
  assert.deepEqual(await summaryWhen(twoLines, 'signature'), {});
  assert.deepEqual(await summaryWhen(twoLines, 'silent', 100), {});
});

test('runs as it is installed', { skip: !process.env.BUILT_WORKERS }, async () => {
  const worker = spawn(process.execPath, [`${process.env.BUILT_WORKERS}/ad-summary.mjs`], { env: {} });
  worker.stdin.write('no request\n');
  assert.equal(String(await once(worker.stdout, 'data')), '{}\n');
  worker.stdin.end();
  assert.deepEqual(await once(worker, 'exit'), [0, null]);
});
