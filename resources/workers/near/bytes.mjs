import { createHash } from 'node:crypto';
import { must } from './problems.mjs';

export function hash(name, ...parts) {
  const sum = createHash(name);
  for (const part of parts) sum.update(part);
  return sum.digest();
}

export function fromHex(text, length) {
  const bytes = Buffer.from(String(text).replace(/^0x/i, ''), 'hex');
  must(bytes.length === length, `not ${length} bytes of hex`);
  return bytes;
}
