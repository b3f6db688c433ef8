import { createECDH, createPrivateKey, createPublicKey, generateKeyPairSync, randomBytes } from 'node:crypto';
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { asPem, newKey, serverCertificate } from './certificates.mjs';
import { readJson, replaceFile } from './files.mjs';

const text = (key) => key.export({ type: 'pkcs8', format: 'pem' });

/** The backend's keys. They are made on the first run and kept, because the program keeps what they signed. */
export class Keys {
  constructor(folder) {
    const file = `${folder}/keys.json`;
    if (!readJson(file)) replaceFile(file, JSON.stringify(newKeys(), undefined, 2));
    const { server, certificate, prompts, search } = readJson(file);

    // Whoever can sign up can spend the user's MODEL_KEY, and every program on this computer can reach the port.
    const secret = `${folder}/secret`;
    if (!statSync(secret, { throwIfNoEntry: false })?.size) replaceFile(secret, randomBytes(24).toString('hex'));
    this.secret = readFileSync(secret, 'utf8');

    this.certificate = `${folder}/certificate.pem`;
    writeFileSync(this.certificate, certificate);
    this.server = { key: server, cert: certificate };
    this.prompts = createPrivateKey(prompts);
    this.search = createECDH('prime256v1');
    this.search.setPrivateKey(createPrivateKey(search).export({ format: 'jwk' }).d, 'base64url');
  }

  get promptsPublic() {
    return Buffer.from(createPublicKey(this.prompts).export({ format: 'jwk' }).x, 'base64url').toString('base64');
  }

  get searchPublic() {
    return this.search.getPublicKey('base64');
  }
}

function newKeys() {
  const server = newKey();
  return {
    server: text(server),
    certificate: asPem(serverCertificate(server)),
    prompts: text(generateKeyPairSync('ed25519').privateKey),
    search: text(newKey()),
  };
}
