// Opens a sealed web search with an implementation of HPKE that isn't ours. Prints its public key in Base64, reads the
// sealed bytes from its input, and prints what was in them.
import { webcrypto } from 'node:crypto';
import { buffer } from 'node:stream/consumers';
import { Aes256Gcm, CipherSuite, DhkemP256HkdfSha256, HkdfSha256 } from '@hpke/core';

globalThis.crypto ??= webcrypto;
const suite = new CipherSuite({ kem: new DhkemP256HkdfSha256(), kdf: new HkdfSha256(), aead: new Aes256Gcm() });
const recipientKey = await suite.kem.generateKeyPair();
console.log(Buffer.from(await suite.kem.serializePublicKey(recipientKey.publicKey)).toString('base64'));

const sealed = new Uint8Array(await buffer(process.stdin));
const info = new TextEncoder().encode('brindlark-v1');
const plain = await suite.open({ recipientKey, enc: sealed.slice(0, 65), info }, sealed.slice(65));
process.stdout.write(Buffer.from(plain));
