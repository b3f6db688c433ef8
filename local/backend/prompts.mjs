import { sign } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { Status } from '../http.mjs';

const day = 86_400;

/** The prompt set in `file` (`{"version", "sections"}`) as a release, signed now. */
export function releaseOf(file, key) {
  if (!existsSync(file)) throw new Status(404);
  const issued = Math.floor(Date.now() / 1000);
  const payload = JSON.stringify({ schema: 1, issued, expires: issued + 30 * day, ...JSON.parse(readFileSync(file)) });
  return { payload, signature: sign(null, Buffer.from(payload), key).toString('base64') };
}
