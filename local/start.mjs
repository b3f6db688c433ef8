import { spawn } from 'node:child_process';
import { mkdirSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { homedir } from 'node:os';
import { readJson, replaceFile } from './files.mjs';
import { otherModel } from './model/otherModel.mjs';
import { startServices } from './startServices.mjs';

// The key is for the model's server alone: the program and all that it starts go without.
const { MODEL_URL, MODEL_NAME, MODEL_KEY, SPONSORS, ...inherited } = process.env;
const folder = `${process.env.XDG_STATE_HOME || `${homedir()}/.local/state`}/brindlark-local`;
const [program, ...parameters] = process.argv.slice(2);

const running = await thatOfRunningServices();
if (running && (MODEL_URL || SPONSORS))
  console.error('The services are running already, so model and sponsors stay as they were.');
const environment = running ?? (await startOwnServices());
if (program) runProgram();
else for (const [name, value] of Object.entries(environment)) console.log(`export ${name}='${value}'`);

/** Whoever serves also listens here and tells what it serves; nobody does once that process has ended. */
function thatOfRunningServices() {
  return new Promise((resolve) => {
    let told = '';
    connect(`${folder}/running`)
      .setEncoding('utf8')
      .on('data', (piece) => (told += piece))
      .on('end', () => resolve(JSON.parse(told)))
      .on('error', () => resolve(undefined));
  });
}

async function startOwnServices() {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const answer = MODEL_URL ? otherModel({ url: MODEL_URL, name: MODEL_NAME, key: MODEL_KEY }) : undefined;
  // A program that is still open from before finds them where they were.
  const kept = `${folder}/ports.json`;
  const ports = readJson(kept) ?? {};
  const starting = startServices(folder, { ports, answer, sponsors: SPONSORS });

  // Listens before they are ready, so that of two starts at the same moment only one makes its own.
  rmSync(`${folder}/running`, { force: true });
  createServer(async (caller) => caller.end(JSON.stringify((await starting).environment))).listen(`${folder}/running`);

  const services = await starting;
  replaceFile(kept, JSON.stringify(services.ports));
  return services.environment;
}

function runProgram() {
  const child = spawn(program, parameters, { stdio: 'inherit', env: { ...inherited, ...environment } });
  child.on('error', (error) => end(`${program}: ${error.message}`, 127));
  child.on('exit', (status, signal) => end(signal && `${program} was ended by ${signal}.`, status ?? 1));
  // The terminal tells the program itself of Ctrl+C.
  process.on('SIGINT', () => {});
  for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
}

function end(words, status) {
  if (words) console.error(words);
  process.exit(status);
}
