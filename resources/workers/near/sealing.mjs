import { xchacha20poly1305 } from '@noble/ciphers/chacha';
import { edwardsToMontgomeryPriv, edwardsToMontgomeryPub } from '@noble/curves/ed25519';
import {
  createPrivateKey,
  createPublicKey,
  diffieHellman,
  generateKeyPairSync,
  hkdfSync,
  randomBytes,
} from 'node:crypto';
import { fromHex } from './bytes.mjs';

// What is sealed begins with the sender's key and the nonce.
const [keyLength, nonceLength] = [32, 24];
const headLength = keyLength + nonceLength;

/** A new Ed25519 key with its `address`, the public half in hex. Whoever has such a key can be sent sealed texts. */
export function newKey() {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519');
  return { key: privateKey, address: bytesOf(publicKey).toString('hex') };
}

/** Gives a function that seals texts for the owner of the key with this address. */
export function sealFor(address) {
  const { privateKey, publicKey } = generateKeyPairSync('x25519');
  const sender = bytesOf(publicKey);
  const secret = secretOf(privateKey, edwardsToMontgomeryPub(fromHex(address, keyLength)));
  return (text) => {
    const nonce = randomBytes(nonceLength); // Long enough that no two of one secret are ever the same.
    const sealed = xchacha20poly1305(secret, nonce).encrypt(Buffer.from(text));
    return Buffer.concat([sender, nonce, sealed]).toString('hex');
  };
}

/** Gives a function that opens what was sealed for this key, and throws for everything else. */
export function openWith(key) {
  const seed = key.export({ type: 'pkcs8', format: 'der' }).subarray(-keyLength);
  const der = Buffer.concat([beforeX25519, edwardsToMontgomeryPriv(seed)]);
  const privateKey = createPrivateKey({ key: der, format: 'der', type: 'pkcs8' });
  return (sealed) => {
    const bytes = fromHex(sealed, sealed.length / 2);
    const secret = secretOf(privateKey, bytes.subarray(0, keyLength));
    const opened = xchacha20poly1305(secret, bytes.subarray(keyLength, headLength)).decrypt(bytes.subarray(headLength));
    return Buffer.from(opened).toString();
  };
}

const beforeX25519 = Buffer.from('302e020100300506032b656e04220420', 'hex');

// Not as JWK: some versions of node then wait for ever, when they happen to collect garbage meanwhile.
const bytesOf = (publicKey) => publicKey.export({ type: 'spki', format: 'der' }).subarray(-keyLength);

// Node's own exchange is many times faster than one in JavaScript, and a streamed reply needs thousands.
function secretOf(privateKey, other) {
  const jwk = { kty: 'OKP', crv: 'X25519', x: Buffer.from(other).toString('base64url') };
  const shared = diffieHellman({ privateKey, publicKey: createPublicKey({ key: jwk, format: 'jwk' }) });
  return Buffer.from(hkdfSync('sha256', shared, '', 'ed25519_encryption', keyLength));
}
