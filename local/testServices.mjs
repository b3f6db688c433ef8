// Serves one test: README.md says how.

import { createInterface } from 'node:readline';
import { Faults } from './Faults.mjs';
import { startServices } from './startServices.mjs';

const faults = new Faults();
const { environment, accounts } = await startServices(process.argv[2], { faults });
console.log(JSON.stringify({ ...environment, token: accounts.open().token }));

for await (const line of createInterface(process.stdin)) {
  faults.set(line);
  console.log(line);
}
process.exit();
