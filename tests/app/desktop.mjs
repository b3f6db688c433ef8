import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { after } from 'node:test';
import { setTimeout as delay } from 'node:timers/promises';

/** A desktop for one test file: a screen with a window manager, a session bus with a keyring, and an empty home. */
export class Desktop {
  #home = mkdtempSync(`${tmpdir()}/desktop-`);
  #env = {
    PATH: process.env.PATH,
    LC_ALL: 'C.UTF-8',
    HOME: this.#home,
    XDG_RUNTIME_DIR: this.#home,
    QT_QUICK_BACKEND: 'software',
    // Qt loses a picture when a window is drawn by software, which the sanitizers would take for a failure.
    ASAN_OPTIONS: 'detect_leaks=0',
  };

  static async start() {
    const desktop = new Desktop();
    const running = [];
    const firstLine = async (program, ...options) => {
      const child = spawn(program, options, { env: desktop.#env, stdio: ['ignore', 'pipe', 'ignore'] });
      running.push(child);
      const [line] = await once(child.stdout, 'data');
      return String(line).trim();
    };
    after(() => {
      running.forEach((child) => child.kill());
      rmSync(desktop.#home, { recursive: true, force: true });
    });
    // Without -noreset it starts anew whenever its last client has gone, and loses one that connects just then.
    desktop.#env.DISPLAY =
      ':' + (await firstLine('Xvfb', '-noreset', '-displayfd', '1', '-screen', '0', '1600x1000x24'));
    desktop.#env.DBUS_SESSION_BUS_ADDRESS = await firstLine('dbus-daemon', '--session', '--nofork', '--print-address');
    // Locked, it would ask for its password in a window that takes all keys.
    spawnSync('gnome-keyring-daemon', ['--unlock', '--components=secrets'], { env: desktop.#env, input: 'test' });
    running.push(spawn('openbox', { env: desktop.#env, stdio: 'ignore' }));
    // Only the window manager knows the current desktop. Before it does, it takes no keys.
    while (spawnSync('xdotool', ['get_desktop'], { env: desktop.#env }).status !== 0) await delay(20);
    return desktop;
  }

  get home() {
    return this.#home;
  }

  spawn(program, variables = {}) {
    return spawn(program, { env: { ...this.#env, ...variables }, stdio: 'inherit' });
  }

  /** Does something with the windows of that title, once one is on the screen. */
  withWindow(title, ...action) {
    const search = ['search', '--sync', '--onlyvisible', '--name', `^${title}$`];
    const options = { env: this.#env, encoding: 'utf8', timeout: 60_000 };
    const { error, stdout } = spawnSync('xdotool', [...search, ...action], options);
    if (error) throw error;
    return stdout;
  }

  /** Real presses and moves of the pointer, for whatever lies under it. */
  mouse(...action) {
    spawnSync('xdotool', action, { env: this.#env });
  }

  /** Where the window of that title is on the screen, and its size. */
  placeOf(title) {
    const answer = this.withWindow(title, 'getwindowgeometry', '--shell');
    const value = (name) => Number(answer.match(new RegExp(`^${name}=(.*)`, 'm'))[1]);
    return { x: value('X'), y: value('Y'), width: value('WIDTH'), height: value('HEIGHT') };
  }

  hasWindow(title) {
    const search = ['search', '--onlyvisible', '--name', `^${title}$`];
    return spawnSync('xdotool', search, { env: this.#env }).status === 0;
  }
}

export async function until(holds) {
  while (!holds()) await delay(20);
}
