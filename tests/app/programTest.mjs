import assert from 'node:assert/strict';
import { once } from 'node:events';
import { test } from 'node:test';
import { setTimeout as delay } from 'node:timers/promises';
import { Desktop, until } from './desktop.mjs';

const program = process.env.BUILT_PROGRAM;
const desktop = await Desktop.start();

test('the program outlives its window, and a second start only shows it again', async () => {
  const first = desktop.spawn(program);
  desktop.withWindow('Brindlark', 'windowactivate', '--sync', 'key', 'alt+F4');
  await until(() => !desktop.hasWindow('Brindlark'));
  assert.equal(first.exitCode, null);

  const [code] = await once(desktop.spawn(program), 'exit');
  assert.equal(code, 0);
  assert.ok(desktop.withWindow('Brindlark'));

  first.kill();
  await once(first, 'exit');
});

test('the window is moved, resized and maximised by its own frame', async (t) => {
  const running = desktop.spawn(program);
  t.after(() => running.kill() && once(running, 'exit'));
  const place = () => desktop.placeOf('Brindlark');
  const pointAt = (x, y) => desktop.withWindow('Brindlark', 'mousemove', '--window', '%1', x, y);
  // Like a hand, it goes on moving until the window follows.
  const drag = (x, y, isDone) => {
    pointAt(x, y);
    desktop.mouse('mousedown', 1);
    for (let step = 0; step < 100 && !isDone(); step++) desktop.mouse('mousemove_relative', '--', -4, 0, 'sleep', 0.05);
    desktop.mouse('mouseup', 1);
  };
  const click = (x) => {
    pointAt(x, 23);
    desktop.mouse('click', 1);
  };

  const first = place();
  drag(900, 23, () => place().x < first.x);
  assert.ok(place().x < first.x && place().width === 1440);
  drag(1438, 400, () => place().width < 1440);
  assert.ok(place().width < 1440);

  click(56);
  await until(() => place().width === 1600);
  click(36);
  await until(() => !desktop.hasWindow('Brindlark'));
  await once(desktop.spawn(program), 'exit');
  await until(() => desktop.hasWindow('Brindlark'));
  await delay(500);
  assert.equal(place().width, 1600);

  click(16);
  await until(() => !desktop.hasWindow('Brindlark'));
  assert.equal(running.exitCode, null);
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

test('what is typed behind the answer to a file dialog is too late', async () => {
  for (let time = 0; time < 5; time++) {
    const running = desktop.spawn(program);
    const end = once(running, 'exit');
    desktop.withWindow('Brindlark', 'windowactivate', '--sync', 'key', 'ctrl+o');
    desktop.withWindow('Select a trusted project.*', 'windowactivate', '--sync');
    desktop.mouse('type', '--args', 1, '--delay', 0, desktop.home, 'key', '--delay', 0, 'Return', 'z', 'z', 'Return');
    await until(() => !desktop.hasWindow('Select a trusted project.*'));
    await delay(200);
    running.kill();
    assert.deepEqual(await end, [0, null]);
  }
});

for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP']) {
  test(`${signal} is a way to quit`, async () => {
    const running = desktop.spawn(program);
    desktop.withWindow('Brindlark');
    running.kill(signal);
    assert.deepEqual(await once(running, 'exit'), [0, null]);
  });
}
