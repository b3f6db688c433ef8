import assert from 'node:assert/strict';
import dns from 'node:dns';
import { once } from 'node:events';
import http, { createServer } from 'node:http';
import { Readable } from 'node:stream';
import { after, before, test } from 'node:test';
import { bodyOf } from '../../local/http.mjs';
import { otherModel } from '../../local/model/otherModel.mjs';

// A server that knows the common members only, as most do.
const known = ['model', 'messages', 'stream', 'reasoning_effort', 'tools'];
const asked = [];
let refusalOf = () => '';
const events = { type: 'text/event-stream', body: 'data: {"choices":[{"finish_reason":"stop"}]}\n\n' };
let reply = events;
let loaded;
const used = new WeakSet();
const server = createServer(async (request, response) => {
  // As if it had just closed a connection that it takes for idle.
  if (used.has(request.socket)) return request.socket.destroy();
  used.add(request.socket);
  if (request.url === '/api/ps') return loaded && response.end(JSON.stringify(loaded));
  const body = JSON.parse(await bodyOf(request));
  asked.push({ path: request.url, key: request.headers.authorization, body });
  const refusal = refusalOf(body) || Object.keys(body).find((name) => !known.includes(name));
  response.writeHead(refusal ? 400 : (reply.status ?? 200), { 'content-type': reply.type });
  if (refusal) response.end(refusal);
  else if (reply.isCut) response.write(reply.body, () => response.destroy());
  else if (reply.isSilent) response.write(reply.body);
  else if (reply.isEndless) Readable.from(endless(reply.body)).pipe(response);
  else response.end(reply.body);
});

before(() => once(server.listen(0, '127.0.0.1'), 'listening'));
after(() => server.close());

function* endless(text) {
  for (;;) yield text;
}

const model = () => otherModel({ url: `http://127.0.0.1:${server.address().port}/v1/`, name: 'small', key: 'K' });
const request = { model: 'ours', messages: [], stream: true, cache_salt: 's' };

async function textOf({ pieces }) {
  let text = '';
  for await (const piece of pieces) text += piece;
  return text;
}

test('gives events with one id of their own, whatever form the server answers in', async () => {
  // JSON may hold these separators as they are, though other readers of lines end one there.
  const content = 'Hel\u2028l\u2029o';
  const message = { content, tool_calls: [{ id: 'a' }] };
  const delta = { content, tool_calls: [{ index: 0, id: 'a' }] };
  const parts = [
    { type: 'thinking', thinking: [{ type: 'text', text: 'Hm' }] },
    { type: 'text', text: content },
  ];
  const forms = [
    { type: 'application/json', body: JSON.stringify({ id: 7, choices: [{ message, finish_reason: 'stop' }] }) },
    {
      type: 'text/event-stream',
      body: `data:${JSON.stringify({ id: 7, choices: [{ delta }] })}\r\n\r\n${events.body}`,
    },
    {
      type: 'text/event-stream',
      body: `data:${JSON.stringify({ choices: [{ delta: { ...delta, content: parts } }] })}\n\n${events.body}`,
    },
  ];
  for (reply of forms) {
    const answer = await model()(request);
    const [first, last] = Array.from((await textOf(answer)).matchAll(/^data: (\{[^\n]*)/gm), ([, json]) =>
      JSON.parse(json),
    );
    assert.equal(answer.type, 'text/event-stream');
    assert.deepEqual(first.choices[0].delta, delta);
    assert.match(first.id, /^chat-/);
    assert.equal(last.id, first.id);
  }
  reply = events;
});

test('says on the terminal why a reply is of no use', async () => {
  const { error } = console;
  const said = [];
  console.error = (words) => said.push(words);
  reply = { type: 'application/json', body: '{"error":"no such model"}' };
  assert.equal((await model()(request)).status, 502);
  reply = { ...events, isCut: true };
  await assert.rejects(textOf(await model()(request)));
  // Without a reason, as if more were to come.
  reply = { ...events, body: 'data: {"choices":[{"delta":{"content":"Hel"}}]}\n\n' };
  await assert.rejects(textOf(await model()(request)));
  // One line that never ends, and a refusal that doesn't either.
  reply = { ...events, body: 'x'.repeat(65_536), isEndless: true };
  await assert.rejects(textOf(await model()(request)));
  reply.status = 500;
  assert.equal((await model()(request)).status, 502);
  const refusals = [
    ['{"error":{"type":"exceed_context_size_error"}}', 413],
    ['The input token count exceeds the maximum.', 413],
    ['prompt is too long: 210000 tokens > 200000 maximum', 413],
    ['Range of input length should be [1, 129024]', 413],
    ["Invalid 'tools[0].function.name': string too long.", 502],
  ];
  for (const [body, status] of refusals) {
    reply = { ...events, status: 400, body };
    assert.equal((await model()(request)).status, status);
  }
  reply = { ...events, status: 429 };
  assert.deepEqual(await model()(request), { status: 429, retry: '60' });
  // With a time to wait, the program would let nobody send anything until then.
  reply.status = 503;
  assert.equal((await model()(request)).retry, undefined);
  // A gateway's page is no reason to ask again without the pictures.
  asked.length = 0;
  reply = { ...events, status: 502, body: '<meta content="text/html">' };
  assert.equal((await model()(request)).status, 502);
  assert.equal(asked.length, 1);
  [console.error, reply] = [error, events];
  assert.match(
    said.join('\n'),
    /no such model.*\n.*broke off.*\n.*finish_reason.*\n.*too long\n.*answered 500: x{500}\n.*answered 400: .*context/,
  );
});

test('leaves a server that has gone silent', async (context) => {
  const { request: open } = http;
  // Each second here stands for an hour.
  const hurry = (to, options, done) => open(to, { ...options, timeout: options.timeout / 3600 }, done);
  context.mock.method(http, 'request', hurry);
  context.mock.method(console, 'error', () => {});
  context.after(() => (reply = events));
  reply = { ...events, isSilent: true };
  await assert.rejects(textOf(await model()(request)), /silent/);
});

test('finds a server at the second address of its host, or says that none answers', async (context) => {
  const addresses = [
    { address: '::1', family: 6 },
    { address: '127.0.0.1', family: 4 },
  ];
  context.mock.method(dns, 'lookup', (host, { all }, done) => (all ? done(null, addresses) : done(null, '::1', 6)));
  const said = context.mock.method(console, 'error', () => {});
  const answerAt = (port) => otherModel({ url: `http://localhost:${port}/v1` })(request);
  assert.equal((await answerAt(server.address().port)).status, 200);
  assert.equal((await answerAt(1)).status, 502);
  assert.match(said.mock.calls[0].arguments[0], /ECONNREFUSED/);
});

test('asks in words that any server knows', async () => {
  const cases = [
    [{ reasoning_effort: 'max' }, 'high'],
    [{ reasoning_effort: 'low' }, 'low'],
    [{ chat_template_kwargs: { enable_thinking: false } }, 'low'],
  ];
  for (const [members, effort] of cases) {
    const answer = await model()({ ...request, ...members });
    assert.equal(answer.status, 200);
    const body = { model: 'small', messages: [], stream: true, reasoning_effort: effort };
    assert.deepEqual(asked.pop(), { path: '/v1/chat/completions', key: 'Bearer K', body });
  }
});

test('asks again without what a server refuses, and remembers it', async (context) => {
  context.after(() => (refusalOf = () => ''));
  refusalOf = ({ max_tokens, messages, reasoning_effort }) =>
    (max_tokens && 'max_tokens is too large.') ||
    (messages[0].reasoning_content && 'Extra input: reasoning_content') ||
    (Array.isArray(messages[0].content) && 'messages.0.content: value must be a string') ||
    (reasoning_effort && 'Bad request');
  asked.length = 0;
  const answer = model();
  const messages = [{ role: 'assistant', reasoning_content: 'Hm', content: [{ type: 'image_url' }] }];
  for (let time = 0; time < 2; time++)
    assert.equal((await answer({ ...request, messages, max_tokens: 9, reasoning_effort: 'high' })).status, 200);
  // Perhaps the server has refused only this one picture.
  assert.equal(asked.length, 5 + 1 + 2);
});

test('asks again with what a server misses', async (context) => {
  context.after(() => (refusalOf = () => ''));
  refusalOf = ({ messages: [said, , next], reasoning_effort }) =>
    (!said.reasoning_content && 'The reasoning_content must be passed back.') ||
    (next.role === 'user' && "Unexpected role 'user' after role 'tool'") ||
    (reasoning_effort !== 'none' && "Set reasoning_effort to 'none'.");
  const messages = [{ role: 'assistant', reasoning_content: '' }, { role: 'tool' }, { role: 'user' }];
  const question = { ...request, messages, stream_options: {}, reasoning_effort: 'high' };
  const answer = model();
  assert.equal((await answer({ ...question, tools: [] })).status, 200);
  // Without tools the model may go on reasoning.
  refusalOf = () => '';
  await answer(question);
  assert.equal(asked.pop().body.reasoning_effort, 'high');
  // Here the second question needs what the first must not have.
  refusalOf = ({ tools, reasoning_effort }) =>
    tools ? reasoning_effort !== 'none' && "Set reasoning_effort to 'none'." : reasoning_effort && 'Bad request';
  for (const [tools, status] of [
    [undefined, 200],
    [[], 502],
    [[], 200],
  ])
    assert.equal((await answer({ ...question, tools })).status, status);
});

test('gives an id to a call that has none', async () => {
  const tool_calls = [{ index: 0, function: { name: 'bash', arguments: '' } }];
  reply = { ...events, body: `data: ${JSON.stringify({ choices: [{ delta: { tool_calls } }] })}\n\n${events.body}` };
  assert.match(await textOf(await model()(request)), /"tool_calls":\[\{[^\]]*"id":"[^"]+"/);
  reply = events;
});

test('gives a server the mark back that it puts on a call', async () => {
  const call = { id: 'a', extra_content: { mark: 'm' } };
  reply = {
    ...events,
    body: `data: ${JSON.stringify({ choices: [{ delta: { tool_calls: [call] } }] })}\n\n${events.body}`,
  };
  const answer = model();
  await textOf(await answer(request));
  await answer({ ...request, messages: [{ tool_calls: [{ id: 'a' }] }] });
  assert.deepEqual(asked.pop().body.messages, [{ tool_calls: [call] }]);
  reply = events;
});

test('has the agent sum up before Ollama leaves out the request', async (context) => {
  context.after(() => (reply = events));
  const models = [
    { name: 'other:latest', context_length: 2048 },
    { name: 'small:latest', context_length: 64_000 },
  ];
  const calls = { delta: { tool_calls: [{ id: 'a' }] }, finish_reason: 'tool_calls' };
  const cases = [
    { counted: 48_000, told: 112_000 },
    { counted: 47_000, told: 47_000 },
    // It doesn't count what it has left out.
    { counted: 9000, content: 'x'.repeat(200_000), told: 112_000 },
    // Right after a summary.
    { counted: 48_000, role: 'user', told: 48_000 },
    { counted: 48_000, choice: { delta: {}, finish_reason: 'stop' }, told: 48_000 },
    { counted: 48_000, system_fingerprint: 'fp_other', told: 48_000 },
    { counted: 48_000, isSilent: true, told: 48_000 },
  ];
  for (const { counted, told, role = 'tool', content, choice = calls, isSilent, ...more } of cases) {
    loaded = isSilent ? undefined : { models };
    const usage = { prompt_tokens: counted, completion_tokens: 100 };
    const parts = [{ choices: [choice] }, { choices: [], usage, system_fingerprint: 'fp_ollama', ...more }];
    reply = { ...events, body: parts.map((part) => `data: ${JSON.stringify(part)}\n\n`).join('') };
    const text = await textOf(await model()({ ...request, messages: [{ role, content }] }));
    assert.match(text, new RegExp(`"prompt_tokens":${told},`));
  }
});
