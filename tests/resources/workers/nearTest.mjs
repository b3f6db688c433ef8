import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:http';
import { after, before, test } from 'node:test';
import { Faults } from '../../../local/Faults.mjs';
import { inFormOf } from '../../../local/model/replies.mjs';
import { startServices } from '../../../local/startServices.mjs';
import { Exchange } from '../../../resources/workers/near/Exchange.mjs';
import { membersOf, objectOf } from '../../../resources/workers/near/members.mjs';
import { temporaryFolder } from '../../local/temporaryFolder.mjs';

const folder = temporaryFolder();
const faults = new Faults();
let services, token;

before(async () => {
  services = await startServices(folder, { faults });
  token = services.accounts.open().token;
});
after(() => services.stop());

const message = { model: 'm', messages: [{ role: 'user', content: 'hello' }] };
const line = (body = message, sender = token) => JSON.stringify({ meter: 'M', token: sender, salt: 's', body });
const answerTo = (text, settings) => new Exchange({ ...services.model, ...settings }).answer(Buffer.from(text));

test('hands out a reply that was checked, whole or as a stream', async () => {
  const whole = await answerTo(line());
  assert.equal(whole.status, 200);
  assert.match(JSON.parse(whole.data).choices[0].message.content, /practice model/);
  assert.ok(whole.usage.input > 0 && whole.usage.output > 0);

  const stream = await answerTo(line({ ...message, stream: true }));
  assert.match(stream.data, /^data: \{.*\n\ndata: \[DONE\]\n\n$/s);
  assert.deepEqual(stream.usage, whole.usage);
});

test('hands out a reply whose tokens were counted wrong, but none that was broken off', async () => {
  const usage = { prompt_tokens: '5', completion_tokens: 1.5, prompt_tokens_details: { cached_tokens: 1e30 } };
  let finish_reason;
  const answer = (request) => inFormOf(request, { choices: [{ message: { content: 'Hel' }, finish_reason }], usage });
  const other = await startServices(temporaryFolder(), { answer });
  const text = line({ ...message, stream: true }, other.accounts.open().token);
  for (const [reason, status] of [
    ['stop', 200],
    ['abort', 0],
    ['tool_calls', 0],
    [null, 0],
  ]) {
    finish_reason = reason;
    const reply = await new Exchange(other.model).answer(Buffer.from(text));
    assert.deepEqual([reply.status, Object.values(reply.usage ?? {}).filter(Boolean)], [status, []]);
  }
  other.stop();
});

// What a single thing that is wrong is told as.
const refusals = {
  quote: { status: 0, stage: 'attestation' },
  debug: { status: 0, stage: 'attestation' },
  platform: { status: 0, stage: 'attestation' },
  nonce: { status: 0, stage: 'attestation' },
  setup: { status: 0, stage: 'attestation' },
  log: { status: 0, stage: 'attestation' },
  gpu: { status: 0, stage: 'attestation' },
  software: { status: 0, stage: 'attestation' },
  collateral: { status: 0, stage: 'collateral' },
  signature: { status: 0, stage: 'signature' },
  reply: { status: 0, stage: 'signature' },
  key: { status: 0, stage: 'signature' },
  'status 402': { status: 402, retry: undefined },
  'status 503 120': { status: 503, retry: '120' },
};
for (const [fault, expected] of Object.entries(refusals))
  test(`refuses: ${fault}`, async () => {
    faults.set(fault);
    assert.deepEqual(await answerTo(line()), expected);
    faults.set('');
  });

test('trusts no other maker than the one it was given', async () => {
  const { intel, nvidia } = services.model.makers;
  const makers = { intel: { address: intel.address }, nvidia }; // with the root of the real one
  assert.deepEqual(await answerTo(line(), { makers }), { status: 0, stage: 'attestation' });
});

test('passes on that the account is unknown', async () => {
  assert.deepEqual(await answerTo(line(message, 'nobody')), { status: 401, retry: undefined });
});

test('takes no token to another host', async () => {
  let asked = 0;
  const other = createServer((_, response) => response.end(String(asked++))).listen(0, '127.0.0.1');
  await once(other, 'listening');
  const location = `http://127.0.0.1:${other.address().port}/`;
  const redirecting = createServer((_, response) => response.writeHead(307, { location }).end()).listen(0, '127.0.0.1');
  await once(redirecting, 'listening');
  const service = `http://127.0.0.1:${redirecting.address().port}`;
  assert.deepEqual(await answerTo(line(), { service }), { status: 0, stage: 'collateral' });
  assert.equal(asked, 0);
  other.close();
  redirecting.close();
});

test('leaves what it does not replace as it was written', () => {
  const texts = [
    '{}',
    '{"seed":12345678901234567890,"10":1e400,"2":-0.10}',
    '{"a":{"b":["}",{"c":"\\"]"}]},"d":"\\\\","e":null}',
  ];
  for (const text of texts) assert.equal(objectOf(membersOf(Buffer.from(text))).toString(), text);
  const spaced = Buffer.from(' { "a" : [ 1 , 2 ] , "b\\u0041" : true } ');
  assert.deepEqual(JSON.parse(objectOf(membersOf(spaced))), { a: [1, 2], bA: true });
});

test('as a program: a line in, a line out, until its input closes', async () => {
  const script = `${services.environment.BRINDLARK_RESOURCES}/workers/near.mjs`;
  const worker = spawn(process.execPath, [script], { env: {}, stdio: ['pipe', 'pipe', 'inherit'] });
  // A line separator of Unicode is no end of a line.
  const text = line({ ...message, messages: [{ role: 'user', content: 'one\u2028two' }] });
  worker.stdin.write(text.slice(0, 50));
  worker.stdin.write(`${text.slice(50)}\n${text}\nno JSON\n`);
  let said = '';
  for await (const piece of worker.stdout) {
    said += piece;
    if (said.split('\n').length > 3) worker.stdin.end();
  }
  assert.deepEqual(
    said
      .trim()
      .split('\n')
      .map((answer) => JSON.parse(answer).status),
    [200, 200, 0],
  );
});

test('the packaged program takes no local evidence', { skip: !process.env.BUILT_WORKERS }, async () => {
  const worker = spawn(process.execPath, [`${process.env.BUILT_WORKERS}/near.mjs`], { env: {} });
  worker.stdin.write(`${line()}\n`);
  const [said] = await once(worker.stdout, 'data');
  assert.deepEqual(JSON.parse(said), { status: 0, stage: 'collateral' });
  worker.stdin.end();
  assert.deepEqual(await once(worker, 'exit'), [0, null]);
});
