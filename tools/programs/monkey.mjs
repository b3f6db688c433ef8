// Uses the program at random, behind the walls that tools/monkey has put up.

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { setTimeout as delay } from 'node:timers/promises';
import { Faults } from '../../local/Faults.mjs';
import { skills } from '../../local/model/practice.mjs';
import { startServices } from '../../local/startServices.mjs';

const [count = 20_000, seed = Date.now() % 1_000_000] = process.argv.slice(2).map(Number);
const home = process.env.HOME;

let state = seed;
/** A whole number below `limit`, the next of those that belong to the seed (mulberry32). */
function random(limit) {
  state = (state + 0x6d2b79f5) | 0;
  let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
  return ((mixed ^ (mixed >>> 14)) >>> 0) % limit;
}
const oneOf = (list) => list[random(list.length)];

// A busy web page, since the walls keep all others out.
const site = createServer((request, response) => {
  response.setHeader('content-type', 'text/html');
  response.end(`<title>${request.url}</title><h1>Owls</h1><a href="/${Date.now()}">Next</a><a href="/" target="_blank">
    In a tab</a><form><input name="a"><select><option>1<option>2</select><input type="file"><button>Send</button></form>
    <button onclick="alert(prompt('Which?'))">Ask</button><button onclick="close()">Close</button>${'<p>Owls'.repeat(99)}`);
}).listen(0, '127.0.0.1');
await once(site, 'listening');
const address = `127.0.0.1:${site.address().port}`;

const messages = [...skills.flatMap(({ example }) => example ?? []), 'Commit the changes', 'Push', 'Run `sleep 5`'];
const texts = ['owls ', 'main', '../x y', 'https://127.0.0.1/a.git', '"; rm $(x)', address];
const commands =
  'alt+Left alt+Right ctrl+k ctrl+l ctrl+n ctrl+o ctrl+r ctrl+t ctrl+w ctrl+Tab ctrl+bracketleft ctrl+comma ctrl+period ' +
  'ctrl+shift+b ctrl+shift+g ctrl+shift+n ctrl+alt+e ctrl+alt+i ctrl+alt+p ctrl+alt+s ctrl+f ctrl+a ctrl+c ctrl+x ctrl+z';
const clips = [
  ['UTF8_STRING', 'أهلا 你好 👩‍👩‍👧 e\u0301 \u202etxt.exe <img src=x> **bold** '],
  ['UTF8_STRING', 'A line of text.\n'.repeat(300)],
  ['UTF8_STRING', 'x'.repeat(3_000)],
  ['text/uri-list', `file://${home}/Owls/index.html\r\nfile://${home}/Recipes\r\nfile:///missing\r\n`],
  ['image/png', readFileSync('docs/window.png')],
];
const wrongs = ['', '', '', 'backend 503', 'status 503 1', 'silent', 'signature'];

let place = { X: 0, Y: 0, WIDTH: 1000, HEIGHT: 630 };

// What xdotool can do one after another.
const press = (...keys) => ['key', ...keys];
const write = (text) => ['type', '--args', 1, text, 'key', 'Return'];
const toSomePoint = () => ['mousemove', place.X + random(place.WIDTH), place.Y + random(place.HEIGHT)];
const clickOn = (point) => ['mousemove', ...point, 'click', 1];
/** The button that opens the menu of the account, or a point so far above it. */
const footer = (above = 0) => [place.X + 60, place.Y + place.HEIGHT - 35 - above];
const pause = ['sleep', 1];

/** Each with how often it is chosen. */
const actions = [
  [300, () => [...toSomePoint(), 'click', 1]],
  [30, () => [...toSomePoint(), 'click', '--repeat', 2, '--delay', 40, 1]],
  [40, () => [...toSomePoint(), 'click', 3]],
  [50, () => [...toSomePoint(), 'click', '--repeat', 5, '--delay', 10, oneOf([4, 5, 5, 7])]],
  [30, () => [...toSomePoint(), 'mousedown', 1, ...toSomePoint(), 'sleep', 0.05, ...toSomePoint(), 'mouseup', 1]],
  [150, () => press(...Array(1 + random(12)).fill(oneOf(['Tab', 'Tab', 'shift+Tab'])), oneOf(['space', 'Return']))],
  [80, () => press(...Array(1 + random(6)).fill(oneOf(['Down', 'Up', 'Right', 'Left'])), 'Return')],
  [40, () => press(oneOf(['BackSpace', 'Delete', 'Home', 'End', 'Prior', 'Next', 'shift+F10', 'ctrl+Home']))],
  [80, () => press('Escape')],
  [60, () => press('ctrl+Return')],
  [40, () => press('ctrl+v')],
  [120, () => press(oneOf(commands.split(' ')))],
  [40, () => ['type', '--args', 1, oneOf(texts)]],
  [40, () => write(oneOf(messages))],
  [30, () => [...press('ctrl+o'), ...pause, ...write(`${home}/Owls`), ...pause, ...write(oneOf(messages))]],
  [20, () => [...press('ctrl+l'), ...pause, ...write(oneOf(texts))]],
  [20, () => [...clickOn(footer()), ...pause, ...clickOn(footer(random(200))), ...pause, ...press('Return')]],
  [10, () => ['getactivewindow', 'windowsize', 323 + random(1100), 400 + random(500), 'windowmove', 0, 0]],
  [1, () => press('ctrl+q')],
];
function chooseAction() {
  let rest = random(actions.reduce((sum, [weight]) => sum + weight, 0));
  const [, action] = actions.find(([weight]) => (rest -= weight) < 0);
  return action().map(String);
}

// Stands in for the user's browser, in which Google's page waits for a click on "Continue".
writeFileSync(
  `${home}/browser`,
  `#!/usr/bin/env node\nfetch(process.argv[2], { method: 'POST', body: 'choice=continue' }).catch(() => {});\n`,
  { mode: 0o700 },
);
process.env.BROWSER = `${home}/browser`;
const faults = new Faults();
const { environment } = await startServices(`${home}/services`, { faults, sponsors: 'all' });
Object.assign(process.env, environment);

const recent = [];
let complaints = 0;
function complain(words) {
  // The web engine says so of the practice page for Apple, just before the program accepts its certificate.
  if (/CertVerifyProcBuiltin|net_error -202/.test(words)) return;
  complaints++;
  console.log(`\nAfter ${recent.splice(0).join('; ') || 'the same'}:\n${String(words).trimEnd()}`);
}

function start(name, ...words) {
  return spawn(name, words, { stdio: 'ignore' });
}

/** Gives what xdotool prints, or nothing when it fails. */
async function xdotool(...words) {
  const child = spawn('xdotool', words, { stdio: ['ignore', 'pipe', 'ignore'] });
  let output = '';
  child.stdout.on('data', (piece) => (output += piece));
  const [status] = await once(child, 'close');
  return status === 0 ? output : '';
}

/** When the program runs already, this one brings its window to the front, or complains that it does not answer. */
function startProgram() {
  const child = spawn('build/dev/src/app/brindlark', { stdio: ['ignore', 'pipe', 'pipe'] });
  for (const stream of [child.stdout, child.stderr]) stream.on('data', complain);
  child.on('exit', (status, signal) => status === 0 || complain(`The program ended with ${signal ?? status}.`));
}

function copy([type, content]) {
  const clipboard = ['-selection', 'clipboard', '-target', type];
  spawn('xclip', clipboard, { stdio: ['pipe', 'ignore', 'ignore'] }).stdin.end(content);
}

start('Xvfb', process.env.DISPLAY, '-noreset', '-nolisten', 'tcp', '-screen', '0', '1440x900x24');
while (!(await xdotool('getdisplaygeometry'))) await delay(50);
// Without the menu of its own, in which one could end it.
writeFileSync(`${home}/openbox.xml`, '<openbox_config><keyboard/><mouse/></openbox_config>');
start('openbox', '--sm-disable', '--config-file', `${home}/openbox.xml`);
start('galculator');

console.log(`tools/monkey ${count} ${seed}`);
startProgram();
while (!(await xdotool('search', '--onlyvisible', '--name', '^Brindlark$'))) await delay(50);
for (let done = 0; done < count; done++) {
  if (done % 50 === 0) {
    faults.set(oneOf(wrongs));
    copy(oneOf(clips));
  }
  const action = chooseAction();
  recent.push(action.join(' '));
  if (recent.length > 12) recent.shift();
  const answer = await xdotool(...action, 'getactivewindow', 'getwindowgeometry', '--shell');
  for (const [, name, value] of answer.matchAll(/^(X|Y|WIDTH|HEIGHT)=(.*)/gm)) place[name] = Number(value);
  if (!answer || done % 50 === 49) {
    startProgram();
    await delay(1000);
  }
}
process.exit(complaints ? 1 : 0);
