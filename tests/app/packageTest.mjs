import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { connect } from 'node:net';
import { test } from 'node:test';
import { Desktop } from './desktop.mjs';

const desktop = await Desktop.start();
const installed = `${desktop.home}/usr`;
// Fails for a package whose licence is not known.
execFileSync('cmake', ['--install', process.env.BUILD_FOLDER, '--prefix', installed]);

test('what is installed starts with services of its own, which end with it', async () => {
  const services = () => connect(`${desktop.home}/.local/state/brindlark-local/running`);
  const running = desktop.spawn(`${installed}/bin/brindlark`);
  assert.ok(desktop.withWindow('Brindlark'));
  const [told] = await once(services(), 'data');
  assert.match(JSON.parse(told).BRINDLARK_BACKEND, /^https:\/\/127\.0\.0\.1:/);

  running.kill();
  assert.deepEqual(await once(running, 'exit'), [0, null]);
  const [error] = await once(services(), 'error');
  assert.equal(error.code, 'ECONNREFUSED');
});

test('it brings the licence of each package that it holds, also of those inside others', () => {
  const chapters = readFileSync(`${installed}/share/doc/brindlark/copyright`, 'utf8').split(/\n-{80}\n/);
  for (const name of ['Icons:', 'opencode-linux-x64', '@esbuild/linux-x64', 'react', 'js-beautify', 'bn.js']) {
    const chapter = chapters.find((text) => text.trim().startsWith(name));
    assert.match(chapter, /copyright/i, name);
  }
});
