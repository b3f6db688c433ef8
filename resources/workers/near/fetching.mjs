import net from 'node:net';
import { must } from './problems.mjs';

const longestJson = 10_000_000;

// Node 20 leaves an address of a host after 250 ms for the next one, which may have no route. A far server or a lost packet
// takes longer. The first versions of Node 18 know neither.
net.setDefaultAutoSelectFamilyAttemptTimeout?.(2000);

/** What a request came to that was answered with a status of failure. */
export const failed = ({ status, url }) => Object.assign(new Error(`${status} from ${url}`), { status });

/** Asks for JSON. `otherwise` makes the error of an answer that is no success. */
export async function fetchJson(url, options, otherwise = failed) {
  const reply = await fetch(url, { redirect: 'error', signal: AbortSignal.timeout(30_000), ...options });
  if (reply.ok) return JSON.parse(await bytesOf(reply, longestJson));
  throw otherwise(reply);
}

/** The exact bytes of a reply, which are what was signed. */
export async function bytesOf(reply, limit) {
  const pieces = [];
  let length = 0;
  for await (const piece of reply.body ?? []) {
    length += piece.length;
    must(length <= limit, 'the reply is too long');
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}
