// Installs packages, so it runs only through tests/throwAwaySystem.
import assert from 'node:assert/strict';
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { generateKeyPairSync, sign } from 'node:crypto';
import { once } from 'node:events';
import { chmodSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { Desktop, until } from './desktop.mjs';

assert.ok(existsSync('/run/throw-away'), 'This is no throw-away system.');
process.umask(0o022);

const work = '/var/lib/releases';
const helper = '/usr/libexec/brindlark/update/brindlark-update';
const signFeed = fileURLToPath(new URL('../../packaging/sign-feed', import.meta.url));
const run = (program, ...words) => execFileSync(program, words, { encoding: 'utf8' });
const installedVersion = () => run('dpkg-query', '--showformat=${Version}', '--show', 'brindlark');
const leftovers = () => readdirSync('/var/tmp').filter((name) => name.startsWith('brindlark-update-'));

function write(path, content) {
  writeFileSync(path, content);
  return path;
}

function newKey(name) {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519');
  const path = write(`${work}/${name}.key`, privateKey.export({ type: 'pkcs8', format: 'pem' }));
  return { privateKey, path, raw: Buffer.from(publicKey.export({ format: 'jwk' }).x, 'base64url') };
}

mkdirSync(work);
const key = newKey('publisher');
const server = createServer((request, answer) => answer.end(readFileSync(work + request.url)));
await once(server.listen(0, '127.0.0.1').unref(), 'listening');

/** A tiny package with the real helper and its polkit action, and its feed. */
function release(version, { name = 'brindlark', control = '', preinst = '' } = {}) {
  const root = `${work}/${name}-${version}`;
  const architecture = run('dpkg', '--print-architecture').trim();
  run('cmake', '--install', process.env.BUILD_FOLDER, '--component', 'updates', '--prefix', `${root}/usr`, '--strip');
  mkdirSync(`${root}/usr/share/brindlark`);
  const feed = `http://127.0.0.1:${server.address().port}/feed.json`;
  const settings = { feed, key: key.raw.toString('base64'), version, architecture };
  write(`${root}/usr/share/brindlark/updates.json`, JSON.stringify(settings));
  mkdirSync(`${root}/DEBIAN`);
  const fields = `Package: ${name}\nVersion: ${version}\nArchitecture: ${architecture}\nMaintainer: A\nDescription: B\n`;
  write(`${root}/DEBIAN/control`, fields + control);
  chmodSync(write(`${root}/DEBIAN/preinst`, `#!/bin/sh\n${preinst}\n`), 0o755);
  run('dpkg-deb', '-Znone', '--build', root);
  return { deb: `${root}.deb`, feed: write(`${root}.json`, run(signFeed, `${root}.deb`, key.path)) };
}

/** The same release, of which the publisher says something else. */
function claiming({ deb, feed }, changes) {
  const payload = JSON.stringify({ ...JSON.parse(JSON.parse(readFileSync(feed)).payload), ...changes });
  const signature = sign(null, Buffer.from(payload), key.privateKey).toString('base64');
  return { deb, feed: write(`${feed}.changed`, JSON.stringify({ payload, signature })) };
}

// The shell stays as the caller, which pkexec wants to be of the same user. It hands on what would break an installation.
const caller = 'umask 077; ulimit -S -f 40; trap "" CHLD; "$@"; exit';
const asTester = ({ feed, deb }) => [
  ...['--reuid=tester', '--regid=tester', '--clear-groups', 'sh', '-c', caller, 'sh'],
  ...['pkexec', '--disable-internal-agent', helper, feed, deb],
];

const desktop = await Desktop.start();
const installed = release('2');
run('dpkg', '--install', installed.deb);

test('the helper installs nothing but a newer Brindlark as it was signed', async (t) => {
  const newer = release('3');
  const older = release('1');
  const other = release('3', { name: 'other' });
  const bytes = readFileSync(newer.deb);
  const changed = Buffer.from(bytes);
  changed[changed.length >> 1] ^= 1;
  run('mkfifo', `${work}/pipe`);
  const forged = write(`${work}/forged.json`, run(signFeed, newer.deb, newKey('forger').path));
  const edited = write(`${work}/edited.json`, readFileSync(older.feed, 'utf8').replace('\\"1\\"', '\\"9\\"'));

  for (const [name, files, reason] of [
    ['another key', { ...newer, feed: forged }, /not signed with the installed key/],
    ['an edited feed', { ...older, feed: edited }, /not signed with the installed key/],
    ['no JSON', { ...newer, feed: '/etc/shadow' }, /JSON/],
    ['an older version', older, /not newer/],
    ['the same version', installed, /not newer/],
    ['an older version called newer', claiming(older, { version: '3' }), /another name or version/],
    ['another package', other, /another package/],
    ['another package called ours', claiming(other, { package: 'brindlark' }), /another name or version/],
    ['one changed byte', { ...newer, deb: write(`${work}/changed.deb`, changed) }, /not the one that was signed/],
    ['a longer file', { ...newer, deb: write(`${work}/longer.deb`, Buffer.concat([bytes, bytes])) }, /too long/],
    ['a pipe', { ...newer, deb: `${work}/pipe` }, /no regular file/],
    ['a device', { ...newer, feed: '/dev/zero' }, /no regular file/],
    ['one that would remove others', release('4', { control: 'Conflicts: pkexec\n' }), /remove is disabled/],
  ]) {
    await t.test(name, () => {
      const { status, stderr } = spawnSync('setpriv', asTester(files), { encoding: 'utf8' });
      assert.match(stderr, reason);
      assert.equal(status, 1);
      assert.equal(installedVersion(), '2');
      assert.deepEqual(leftovers(), []);
    });
  }
});

test('an installation depends neither on its caller nor on the files of the caller', async () => {
  const preinst = 'umask >/run/begun; until [ -e /run/go-on ]; do sleep 0.05; done; echo going on';
  const files = release('5', { preinst });
  const calling = spawn('setpriv', asTester(files));
  await until(() => existsSync('/run/begun'));
  assert.equal(run('stat', '--format=%U %a', `/var/tmp/${leftovers()}`), 'root 700\n');
  write(files.deb, 'swapped');
  calling.kill('SIGKILL');
  calling.stdio.forEach((stream) => stream.destroy());
  await once(calling, 'exit');
  write('/run/go-on', '');

  await until(() => leftovers().length === 0);
  assert.equal(run('dpkg-query', '--showformat=${Version} ${db:Status-Status}', '--show', 'brindlark'), '5 installed');
  assert.equal(readFileSync('/run/begun', 'utf8'), '0022\n');
});

test('the program fetches the next version, installs it when asked and starts anew', async (t) => {
  write(`${work}/feed.json`, readFileSync(release('6').feed));
  const cache = `${desktop.home}/.cache/Brindlark/updates`;
  const running = desktop.spawn(process.env.BUILT_PROGRAM, { BRINDLARK_RESOURCES: '/usr/share/brindlark' });
  t.after(() => running.kill() && once(running, 'exit'));
  await until(() => existsSync(`${cache}/brindlark.deb`));
  assert.notEqual(installedVersion(), '6');

  // The menu's first item, which is disabled until the package is checked.
  await until(() => {
    desktop.withWindow('Brindlark', 'mousemove', '--window', '%1', 77, 23, 'click', 1, 'sleep', 0.3);
    desktop.withWindow('Brindlark', 'mousemove', '--window', '%1', 120, 58, 'click', 1, 'sleep', 0.3, 'key', 'Escape');
    return installedVersion() === '6';
  });
  // Only the new version removes its package.
  await until(() => !existsSync(cache));
  assert.ok(desktop.withWindow('Brindlark'));
  assert.equal(running.exitCode, null);
});
