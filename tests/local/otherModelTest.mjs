import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer } from 'node:http';
import { after, before, test } from 'node:test';
import { bodyOf } from '../../local/http.mjs';
import { otherModel } from '../../local/model/otherModel.mjs';

// A server that knows the common members only, as most do.
const known = ['model', 'messages', 'stream', 'reasoning_effort'];
const asked = [];
let takesEffort = true;
const server = createServer(async (request, response) => {
  const body = JSON.parse(await bodyOf(request));
  asked.push({ path: request.url, key: request.headers.authorization, body });
  const refused = Object.keys(body).some((name) => !known.includes(name)) || (!takesEffort && body.reasoning_effort);
  response.writeHead(refused ? 400 : 200, { 'content-type': 'application/json' }).end('{"id":"x"}');
});

before(() => once(server.listen(0, '127.0.0.1'), 'listening'));
after(() => server.close());

const model = () => otherModel({ url: `http://127.0.0.1:${server.address().port}/v1/`, name: 'small', key: 'K' });
const request = { model: 'ours', messages: [], stream: true, cache_salt: 's' };

test('asks in words that any server knows', async () => {
  const cases = [
    [{ reasoning_effort: 'max' }, 'high'],
    [{ reasoning_effort: 'low' }, 'low'],
    [{ chat_template_kwargs: { enable_thinking: false } }, 'low'],
  ];
  for (const [members, effort] of cases) {
    const answer = await model()({ ...request, ...members });
    assert.deepEqual([answer.status, String(await bodyOf(answer.pieces))], [200, '{"id":"x"}']);
    const body = { model: 'small', messages: [], stream: true, reasoning_effort: effort };
    assert.deepEqual(asked.pop(), { path: '/v1/chat/completions', key: 'Bearer K', body });
  }
});

test('asks a model that takes no effort without one, and remembers it', async () => {
  takesEffort = false;
  asked.length = 0;
  const answer = model();
  for (let time = 0; time < 2; time++)
    assert.equal((await answer({ ...request, reasoning_effort: 'high' })).status, 200);
  assert.deepEqual(
    asked.map(({ body }) => body.reasoning_effort),
    ['high', undefined, undefined],
  );
});
