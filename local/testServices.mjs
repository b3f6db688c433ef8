// Serves one test: README.md says how.

import { createInterface } from 'node:readline';
import { Faults } from './Faults.mjs';
import { startServices } from './startServices.mjs';
import { Witness } from './Witness.mjs';

const faults = new Faults();
const witness = new Witness();
const [folder, sponsors] = process.argv.slice(2);
const { environment, accounts } = await startServices(folder, { faults, sponsors, witness });
console.log(JSON.stringify({ ...environment, token: accounts.open().token }));

for await (const line of createInterface(process.stdin)) {
  if (line.startsWith('next ')) witness.answerNext(JSON.parse(line.slice('next '.length)));
  else if (line !== 'asked') faults.set(line);
  console.log(line === 'asked' ? JSON.stringify(witness.asked) : line);
}
process.exit();
