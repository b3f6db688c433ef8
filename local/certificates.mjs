// Writes the certificates that the local services need, so that no other program has to be there for it.

import { createPublicKey, generateKeyPairSync, randomBytes, sign } from 'node:crypto';

// ---- The encoding that certificates are written in (DER)

const element = (tag, ...contents) => {
  const content = Buffer.concat(contents);
  const size = content.length;
  const length = size < 0x80 ? [size] : size < 0x100 ? [0x81, size] : [0x82, size >> 8, size & 0xff];
  return Buffer.concat([Buffer.of(tag, ...length), content]);
};
export const sequence = (...parts) => element(0x30, ...parts);
export const octets = (bytes) => element(0x04, bytes);
export const enumerated = (value) => element(0x0a, Buffer.of(value));
const truth = element(0x01, Buffer.of(0xff));
const bits = (bytes, unused = 0) => element(0x03, Buffer.of(unused), bytes);
const explicit = (number, ...parts) => element(0xa0 + number, ...parts);
const time = (date) => element(0x17, Buffer.from(`${date.toISOString().replace(/\D/g, '').slice(2, 14)}Z`));

export function integer(value) {
  const bytes = Buffer.isBuffer(value) ? value : Buffer.of(value);
  return element(0x02, bytes[0] & 0x80 ? Buffer.of(0) : Buffer.alloc(0), bytes);
}

export function identifier(dotted) {
  const [first, second, ...rest] = dotted.split('.').map(Number);
  const bytes = [first * 40 + second];
  for (const number of rest) {
    const groups = [number & 0x7f];
    for (let left = number >>> 7; left; left >>>= 7) groups.unshift((left & 0x7f) | 0x80);
    bytes.push(...groups);
  }
  return element(0x06, Buffer.from(bytes));
}

// ---- Certificates

const ecdsaWithSha256 = sequence(identifier('1.2.840.10045.4.3.2'));
const nameOf = (text) => sequence(element(0x31, sequence(identifier('2.5.4.3'), element(0x0c, Buffer.from(text)))));
const daysFromNow = (days) => new Date(Date.now() + days * 86_400_000);
const signed = (content, key) => sequence(content, ecdsaWithSha256, bits(sign('sha256', content, key)));

export const extension = (id, value, critical = false) =>
  sequence(identifier(id), ...(critical ? [truth] : []), octets(value));

export const newKey = () => generateKeyPairSync('ec', { namedCurve: 'P-256' }).privateKey;

export const asPem = (certificate) =>
  `-----BEGIN CERTIFICATE-----\n${certificate.toString('base64').replace(/.{64}(?=.)/g, '$&\n')}\n-----END CERTIFICATE-----\n`;

function certify({ name, key, extensions = [] }, issuer) {
  const content = sequence(
    explicit(0, integer(2)),
    integer(randomBytes(16).fill(1, 0, 1)),
    ecdsaWithSha256,
    nameOf(issuer.name),
    sequence(time(daysFromNow(-1)), time(daysFromNow(3650))),
    nameOf(name),
    createPublicKey(key).export({ type: 'spki', format: 'der' }),
    ...(extensions.length ? [explicit(3, sequence(...extensions))] : []),
  );
  return signed(content, issuer.key);
}

/** Vouches for itself, and with `certify` for others. */
export class Authority {
  key = newKey();

  constructor(name) {
    this.name = name;
    const signsOthers = bits(Buffer.of(0x06), 1);
    const extensions = [extension('2.5.29.19', sequence(truth), true), extension('2.5.29.15', signsOthers, true)];
    this.certificate = certify({ name, key: this.key, extensions }, this);
  }

  certify(subject) {
    return certify(subject, this);
  }

  /** The signed list of the certificates that it has revoked: none. */
  revocations() {
    const span = [time(daysFromNow(-1)), time(daysFromNow(30))];
    return signed(sequence(integer(1), ecdsaWithSha256, nameOf(this.name), ...span), this.key);
  }
}

/** A server of this machine that nobody vouches for but itself. */
export function serverCertificate(key) {
  const names = sequence(element(0x82, Buffer.from('localhost')), element(0x87, Buffer.of(127, 0, 0, 1)));
  const server = { name: 'Brindlark on this machine', key, extensions: [extension('2.5.29.17', names)] };
  return certify(server, server);
}
