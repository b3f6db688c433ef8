import assert from 'node:assert/strict';
import { once } from 'node:events';
import { test } from 'node:test';
import { setTimeout as delay } from 'node:timers/promises';
import { Desktop } from './desktop.mjs';

const program = process.env.BUILT_PROGRAM;
const desktop = await Desktop.start();

test('the program outlives its window, and a second start only shows it again', async () => {
  const first = desktop.spawn(program);
  desktop.withWindow('Brindlark', 'windowactivate', '--sync', 'key', 'alt+F4');
  while (desktop.hasWindow('Brindlark')) await delay(20);
  assert.equal(first.exitCode, null);

  const [code] = await once(desktop.spawn(program), 'exit');
  assert.equal(code, 0);
  assert.ok(desktop.withWindow('Brindlark'));

  first.kill();
  await once(first, 'exit');
});

test('a start while the program ends waits for its end', async () => {
  const first = desktop.spawn(program);
  desktop.withWindow('Brindlark');
  first.kill();
  const next = desktop.spawn(program);
  await once(first, 'exit');
  assert.ok(desktop.withWindow('Brindlark'));
  assert.equal(next.exitCode, null);
  next.kill();
  await once(next, 'exit');
});

for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP']) {
  test(`${signal} is a way to quit`, async () => {
    const running = desktop.spawn(program);
    desktop.withWindow('Brindlark');
    running.kill(signal);
    assert.deepEqual(await once(running, 'exit'), [0, null]);
  });
}
