// Follows the redirects from the address in its argument, with their cookies, and prints the last page.

import { get } from 'node:http';

const cookies = new Map();
let address = new URL(process.argv[2]);
for (;;) {
  const headers = { cookie: [...cookies.values()].join('; ') };
  const reply = await new Promise((resolve) => get(address, { headers, agent: false }, resolve));
  for (const line of reply.headers['set-cookie'] ?? []) cookies.set(line.split('=')[0], line.split(';')[0]);
  if (!reply.headers.location) {
    reply.pipe(process.stdout);
    break;
  }
  reply.resume();
  address = new URL(reply.headers.location, address);
}
