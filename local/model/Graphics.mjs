import { createPublicKey, generateKeyPairSync, sign } from 'node:crypto';
import { bodyOf, Status } from '../http.mjs';

const encoded = (value) => Buffer.from(JSON.stringify(value)).toString('base64url');

/** Judges evidence of graphics processors as their maker does for real ones. */
export class Graphics {
  #key = generateKeyPairSync('ec', { namedCurve: 'P-384' }).privateKey;
  address = '';

  async answer(path, request, faults) {
    if (path === '/.well-known/jwks.json')
      return { keys: [{ kid: 'practice', ...createPublicKey(this.#key).export({ format: 'jwk' }) }] };
    if (path !== '/v3/attest/gpu') throw new Status(404);

    const { nonce } = JSON.parse(await bodyOf(request));
    const now = Math.floor(Date.now() / 1000);
    const claims = {
      iss: this.address,
      nbf: now,
      exp: now + 3600,
      eat_nonce: nonce,
      'x-nvidia-overall-att-result': !faults.is('gpu'),
    };
    const signed = `${encoded({ alg: 'ES384', kid: 'practice' })}.${encoded(claims)}`;
    const signature = sign('sha384', Buffer.from(signed), { key: this.#key, dsaEncoding: 'ieee-p1363' });
    return [['JWT', `${signed}.${signature.toString('base64url')}`], {}];
  }
}
