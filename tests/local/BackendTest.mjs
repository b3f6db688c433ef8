import assert from 'node:assert/strict';
import { createDecipheriv, createECDH, createHash, createPublicKey, verify } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { request } from 'node:https';
import { after, before, test } from 'node:test';
import { Searches } from '../../local/backend/Searches.mjs';
import { Faults } from '../../local/Faults.mjs';
import { startServices } from '../../local/startServices.mjs';
import { temporaryFolder } from './temporaryFolder.mjs';

const folder = temporaryFolder();
const faults = new Faults();
let services;

before(async () => (services = await startServices(folder, { faults })));
after(() => services.stop());

function call(method, route, { token, body } = {}) {
  const { BRINDLARK_BACKEND, BRINDLARK_BACKEND_CERTIFICATE } = services.environment;
  const headers = { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) };
  const options = { method, headers, ca: readFileSync(BRINDLARK_BACKEND_CERTIFICATE), agent: false };
  return new Promise((resolve, reject) => {
    request(`${BRINDLARK_BACKEND}/${route}`, options, async (reply) => {
      let text = '';
      for await (const piece of reply) text += piece;
      resolve({ status: reply.statusCode, headers: reply.headers, value: text && JSON.parse(text) });
    })
      .on('error', reject)
      .end(body && JSON.stringify(body));
  });
}

test('counts what an account uses, once for each message, and forgets nothing at a restart', async () => {
  const { token } = (await call('POST', 'signup', { body: {} })).value;
  services.accounts.expectReceipt(services.accounts.ofRequest({ headers: { authorization: `Bearer ${token}` } }), 'M');
  const receipt = { id: 'M', input: 10, output: 5, cached: 2 };
  assert.equal((await call('POST', 'usage/settle', { token, body: receipt })).status, 200);
  assert.equal((await call('POST', 'usage/settle', { token, body: receipt })).status, 409);

  services.stop();
  services = await startServices(folder, { faults, ports: services.ports });
  const { plan, usage } = (await call('POST', 'account', { token, body: {} })).value;
  assert.equal(plan, 'guest');
  assert.deepEqual([usage.used, ...usage.windows.map(({ used }) => used)], [15, 15, 15]);

  assert.equal((await call('POST', 'logout', { token })).status, 200);
  assert.equal((await call('POST', 'account', { token, body: {} })).status, 401);
});

test('signs up nobody who knows only its port', async () => {
  for (const route of ['../signup', `../${'0'.repeat(48)}/signup`])
    assert.equal((await call('POST', route, { body: {} })).status, 404);
});

test('takes a credential of its practice page once, and only with what it was given for', async () => {
  const digest = (text, encoding) => createHash('sha256').update(text).digest(encoding);
  const query = {
    client_id: (await call('GET', 'login/google')).value.client_id,
    redirect_uri: 'http://127.0.0.1:4000/',
    nonce: digest('N', 'hex'),
    code_challenge_method: 'S256',
    code_challenge: digest('V', 'base64url'),
  };
  const confirm = (changes) =>
    fetch(`${services.environment.BRINDLARK_GOOGLE_AUTHORIZATION}?${new URLSearchParams({ ...query, ...changes })}`, {
      method: 'POST',
      body: 'choice=continue',
      redirect: 'manual',
    });
  const newCode = async () => new URL((await confirm()).headers.get('location')).searchParams.get('code');
  const proof = { nonce: 'N', verifier: 'V', port: 4000 };
  const statusOf = async (route, body) => (await call('POST', route, { body: { ...proof, ...body } })).status;

  for (const wrong of [{ nonce: 'M' }, { verifier: 'W' }, { port: 4001 }, { code: 'guessed' }])
    assert.equal(await statusOf('login/google', { code: await newCode(), ...wrong }), 401);
  assert.equal(await statusOf('login', { identity_token: await newCode() }), 401);
  const code = await newCode();
  assert.equal(await statusOf('login/google', { code }), 200);
  assert.equal(await statusOf('login/google', { code }), 401);
  assert.equal((await confirm({ redirect_uri: 'http://elsewhere.invalid/' })).status, 400);
});

test('signs the prompts in its folder', async () => {
  const { token } = services.accounts.open();
  assert.equal((await call('GET', 'prompts/v1', { token })).status, 404);

  writeFileSync(`${folder}/prompts.json`, JSON.stringify({ version: 3, sections: { core: 'Be kind.' } }));
  const { payload, signature } = (await call('GET', 'prompts/v1', { token })).value;
  const x = Buffer.from(services.environment.BRINDLARK_PROMPT_KEY, 'base64').toString('base64url');
  const key = createPublicKey({ key: { kty: 'OKP', crv: 'Ed25519', x }, format: 'jwk' });
  assert.ok(verify(null, Buffer.from(payload), key, Buffer.from(signature, 'base64')));
  assert.equal(JSON.parse(payload).sections.core, 'Be kind.');
});

test('answers on purpose with a failure or a redirect', async () => {
  faults.set('backend 429 30');
  const busy = await call('POST', 'signup', { body: {} });
  assert.deepEqual([busy.status, busy.headers['retry-after']], [429, '30']);
  faults.set('redirect https://127.0.0.1:1');
  const moved = await call('POST', 'signup', { body: {} });
  assert.deepEqual([moved.status, moved.headers.location], [307, 'https://127.0.0.1:1/signup']);
  faults.set('');
});

test('opens a search that another library has sealed', () => {
  const key = createECDH('prime256v1');
  key.setPrivateKey(Buffer.alloc(32, 7));
  const sealed =
    'BKA943WrdItby5angiGyue93oxV0c4Srrw3xBA5YaweueQzLHAqQkbF9A/afxzJY6QgtWP7sl9c9iRV5bRJ5J5EQXsYkrtX84uwa6W3mKSc/Gf9X' +
    'pvWU8TTY25aJc169NE4tPpyvAQdp/sR+WSsFaX5prKXMbOSluXGzJww9zFrrcjspr31jLXJ3GyfkcArIv6C5yH47rvF0Zab1MznR';
  const answer = new Searches(key).answer(Buffer.from(sealed, 'base64'));
  const opened = createDecipheriv('aes-256-gcm', Buffer.alloc(32, 9), answer.subarray(0, 12));
  opened.setAuthTag(answer.subarray(-16));
  const [result] = JSON.parse(Buffer.concat([opened.update(answer.subarray(12, -16)), opened.final()]));
  assert.match(result.title, /“owls”/);
});
