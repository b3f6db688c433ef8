import assert from 'node:assert/strict';
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { temporaryFolder } from './temporaryFolder.mjs';

const start = fileURLToPath(new URL('../../local/start', import.meta.url));

test('a second start uses the services of the first and leaves them running', async () => {
  const env = { ...process.env, XDG_STATE_HOME: temporaryFolder(), MODEL_URL: '', MODEL_KEY: 'secret' };
  const addressSeenBy = (program) => spawnSync(start, ['sh', '-c', program], { env, encoding: 'utf8' });

  const first = spawn(start, { env });
  const [said] = await once(first.stdout, 'data');
  const [, address] = /BRINDLARK_BACKEND='(.*?)'/.exec(said);
  for (let run = 0; run < 2; run++) {
    const { stdout, status } = addressSeenBy('echo "$BRINDLARK_BACKEND$MODEL_KEY"; exit 3');
    assert.deepEqual([stdout.trim(), status], [address, 3]);
  }

  // An open program finds the services where they were, even after they were killed.
  first.kill('SIGKILL');
  await once(first, 'exit');
  assert.equal(addressSeenBy('echo "$BRINDLARK_BACKEND"').stdout.trim(), address);
});

test('it starts with files that a full disk has cut off', () => {
  const state = temporaryFolder();
  mkdirSync(`${state}/brindlark-local`);
  for (const name of ['accounts.json', 'keys.json', 'secret', 'ports.json'])
    writeFileSync(`${state}/brindlark-local/${name}`, '');
  const env = { ...process.env, XDG_STATE_HOME: state, MODEL_URL: '' };
  assert.equal(spawnSync(start, ['true'], { env }).status, 0);
});
