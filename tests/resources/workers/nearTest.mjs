import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { createPrivateKey } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:http';
import { after, before, test } from 'node:test';
import { Faults } from '../../../local/Faults.mjs';
import { inFormOf } from '../../../local/model/replies.mjs';
import { startServices } from '../../../local/startServices.mjs';
import { Exchange } from '../../../resources/workers/near/Exchange.mjs';
import { newKey, openWith, sealFor } from '../../../resources/workers/near/sealing.mjs';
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

test('a slow model shows that it is at work, so that nobody gives up', async (context) => {
  let passMinute;
  context.mock.method(globalThis, 'setInterval', (act) => void (passMinute = act));
  context.mock.method(globalThis, 'clearInterval', () => (passMinute = undefined));
  const { fetch } = globalThis;
  let hear;
  context.mock.method(globalThis, 'fetch', async (url, options) => {
    const reply = await fetch(url, options);
    if (String(url).endsWith('/completions')) hear();
    return reply;
  });
  const answer = async (request) => {
    const heard = new Promise((resolve) => (hear = resolve));
    passMinute();
    await heard;
    const reply = inFormOf(request, { choices: [{ message: { content: 'Hello' }, finish_reason: 'stop' }] });
    return { ...reply, pieces: withPauses(reply.pieces) };
  };
  function* withPauses(pieces) {
    for (const piece of pieces) {
      yield piece;
      passMinute();
    }
  }
  const other = await startServices(temporaryFolder(), { answer });
  context.after(() => other.stop());
  const sender = other.accounts.open().token;
  for (const stream of [false, true]) {
    const reply = await new Exchange(other.model).answer(Buffer.from(line({ ...message, stream }, sender)));
    assert.match(reply.data, /Hello/);
  }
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
  open: { status: 0, stage: 'signature' },
  seal: { status: 0, stage: 'signature' },
  'status 402': { status: 402, retry: undefined },
  'status 503 120': { status: 503, retry: '120' },
};
for (const [fault, expected] of Object.entries(refusals))
  test(`refuses: ${fault}`, async () => {
    faults.set(fault);
    assert.deepEqual(await answerTo(line()), expected);
    faults.set('');
  });

test('whoever passes messages on reads none of their texts', async (context) => {
  const name = 'snowy_owl';
  const tool = { name, description: name, parameters: { [name]: 1 } };
  const calls = [{ id: 'c', type: 'function', function: { name, arguments: `{"${name}":1}` } }];
  const said = { role: 'assistant', content: null, reasoning_content: name, tool_calls: calls };
  // A machine would take this text for a list of parts.
  const written = { role: 'user', content: `["${name}"]`, name };
  const part = { type: 'text', text: name };
  const parts = { role: 'user', content: [part, part] };
  const result = { role: 'tool', content: '', tool_call_id: 'c' };
  const told = {
    messages: [written, parts, said, result],
    tools: [{ type: 'function', function: tool }],
    tool_choice: { type: 'function', function: { name } },
  };
  // What no worker knows stays at home.
  const unknown = { stop: name, response_format: { json_schema: { name } }, messages: [...told.messages] };
  unknown.messages[3] = { ...result, function_call: { name } };

  let asked;
  const choices = [{ message: { ...said, content: `${name}\u2028é` }, finish_reason: 'tool_calls' }];
  const other = await startServices(temporaryFolder(), { answer: (body) => inFormOf((asked = body), { choices }) });
  context.after(() => other.stop());
  const wire = [];
  const { fetch } = globalThis;
  context.mock.method(globalThis, 'fetch', async (url, options) => {
    const reply = await fetch(url, options);
    wire.push(String(url), JSON.stringify(options), String(options?.body), await reply.clone().text());
    return reply;
  });

  const sender = other.accounts.open().token;
  for (const stream of [false, true]) {
    const body = { model: 'm', ...told, ...unknown, stream };
    const { data } = await new Exchange(other.model).answer(Buffer.from(line(body, sender)));
    const [{ message, delta }] = JSON.parse(data.replace(/^data: |\n.*/gs, '')).choices;
    assert.equal((message ?? delta).content, choices[0].message.content);
    assert.deepEqual((message ?? delta).tool_calls[0].function, calls[0].function);
    const settings = {
      model: 'm',
      cache_salt: 's',
      stream,
      ...(stream && { stream_options: { include_usage: true } }),
    };
    assert.deepEqual(asked, { ...settings, ...told, messages: [written, parts, said, result] });
  }
  assert.ok(wire.join().includes('"tool_call_id":"c"') && !wire.join().includes(name));

  const headers = { authorization: `Bearer ${sender}`, 'x-client-pub-key': newKey().address };
  const open = { method: 'POST', headers, body: JSON.stringify(told) };
  assert.equal((await fetch(`${other.model.service}/chat/completions`, open)).status, 400);
});

test('asks again when a server on the way fails for a moment, but not for what is refused', async (context) => {
  const { fetch } = globalThis;
  for (const path of ['/near/attestation/', '/near/signature/', '/nvidia/v3/', '/intel/'])
    for (const status of [502, 429, 403, 'no answer']) {
      let failures = 0;
      context.mock.method(globalThis, 'fetch', async (url, options) => {
        if (!String(url).includes(path) || failures++) return fetch(url, options);
        if (status === 'no answer') throw new DOMException('The time is up', 'TimeoutError');
        return new Response('', { status });
      });
      const reply = await answerTo(line());
      // How long to wait before a question is news for the user.
      if (status === 429 && path === '/near/attestation/') assert.equal(reply.status, 429);
      else if ([502, 429].includes(status)) assert.equal(reply.status, 200, path);
      // The maker's data comes through a library, which keeps the status to itself.
      else if (path !== '/intel/' || status !== 403) assert.equal(reply.status, 0, `${path} ${status}`);
    }
});

test('opens what libsodium has sealed, and nothing that was changed', () => {
  const seed = '000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f';
  const address = '03a107bff3ce10be1d70dd18e74bc09967e4d6309ba50d5f1ddc8664125531b8';
  const sealed =
    '7d9c24316539825c1896e57f28197746793ce60cbee3ad47da9d07b85fa55e2ac8c9cacbcccdcecfd0d1d2d3d4d5d6d7d8d9dadbdcdddedf' +
    '704eff4196afb24926eaab972bb045252c7b522ad7f3bd5accc91119cd61d4e91a3cd681c24b2026';
  const der = Buffer.from(`302e020100300506032b657004220420${seed}`, 'hex');
  const open = openWith(createPrivateKey({ key: der, format: 'der', type: 'pkcs8' }));
  assert.equal(open(sealed), 'Grüße an die Eule 🦉');
  assert.equal(open(sealFor(address)('é')), 'é');
  for (const other of [
    '',
    'text',
    'beef',
    sealed.slice(2),
    sealed.slice(0, -2),
    `${sealed}zz`,
    sealed.replace('b9', 'b8'),
  ])
    assert.throws(() => open(other), undefined, other);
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

test('takes good evidence also when the clock is hours off', async () => {
  const script = `${services.environment.BRINDLARK_RESOURCES}/workers/near.mjs`;
  for (const hours of [-20, 20]) {
    const clock = `data:text/javascript,const { now } = Date; Date.now = () => now() + ${hours} * 3600_000;`;
    const worker = spawn(process.execPath, ['--import', clock, script], {
      env: {},
      stdio: ['pipe', 'pipe', 'inherit'],
    });
    worker.stdin.write(`${line()}\n`);
    const [said] = await once(worker.stdout, 'data');
    worker.stdin.end();
    assert.equal(JSON.parse(said).status, 200, `${hours} hours`);
  }
});

test('the packaged program takes no local evidence', { skip: !process.env.BUILT_WORKERS }, async () => {
  const worker = spawn(process.execPath, [`${process.env.BUILT_WORKERS}/near.mjs`], { env: {} });
  worker.stdin.write(`${line()}\n`);
  const [said] = await once(worker.stdout, 'data');
  assert.deepEqual(JSON.parse(said), { status: 0, stage: 'collateral' });
  worker.stdin.end();
  assert.deepEqual(await once(worker, 'exit'), [0, null]);
});
