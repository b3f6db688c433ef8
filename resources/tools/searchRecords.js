// Runs `rg --json`, given as arguments, so that the agent can read all that it finds: the agent gives up a whole search
// over one record that is longer than 64 KB, such as a line of a minified script, or not UTF-8.
'use strict';
const { spawn } = require('node:child_process');
const { pipeline } = require('node:stream/promises');

const longest = 60_000;
// What remains of a long line before its first match, and in all.
const before = 200;
const shown = 1_000;

const bytesOf = ({ text, bytes }) => (text === undefined ? Buffer.from(bytes, 'base64') : Buffer.from(text));

function readable(record) {
  if (record.length < longest && !record.includes('{"bytes":')) return record;
  const { type, data } = JSON.parse(record);
  if (data.path) data.path = { text: bytesOf(data.path).toString() };
  if (data.lines) {
    const line = bytesOf(data.lines);
    const start = line.length < shown ? 0 : Math.max(0, (data.submatches[0]?.start ?? 0) - before);
    data.lines = { text: line.subarray(start, start + shown).toString() };
    data.submatches = [];
  }
  return JSON.stringify({ type, data });
}

async function* readableRecords(output) {
  let record = [];
  for await (const piece of output.setEncoding('utf8')) {
    const [end, ...more] = piece.split('\n');
    record.push(end);
    for (const next of more) {
      yield `${readable(record.join(''))}\n`;
      record = [next];
    }
  }
}

const [program, ...words] = process.argv.slice(2);
const search = spawn(program, words, { stdio: ['inherit', 'pipe', 'inherit'] });
search.on('close', (status) => (process.exitCode = status ?? 1));
process.once('SIGTERM', () => search.kill());
// The agent leaves when it has seen enough.
pipeline(search.stdout, readableRecords, process.stdout, { end: false }).catch(() => search.kill());
