import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto';
import { Status } from '../http.mjs';

const pointLength = 65;
const tagLength = 16;
const info = Buffer.from('brindlark-v1');

/** Answers web searches, which only this side can read, under the key that came with them. */
export class Searches {
  #key;

  constructor(key) {
    this.#key = key;
  }

  answer(sealed) {
    let request;
    try {
      request = JSON.parse(this.#open(sealed));
    } catch {
      throw new Status(400);
    }
    const results = request.queries.map((query) => ({
      title: `Practice result for “${query}”`,
      url: 'https://example.com/',
      text: 'The local backend does not search the web. Say so, and answer from what you know.',
    }));
    return seal(JSON.stringify(results), Buffer.from(request.replyKey, 'base64'));
  }

  // HPKE (RFC 9180), base mode, with P-256, HKDF-SHA256 and AES-256-GCM.
  #open(sealed) {
    const point = sealed.subarray(0, pointLength);
    const kem = labelled(Buffer.from('KEM\x00\x10', 'latin1'));
    const drawn = kem.extract('', 'eae_prk', this.#key.computeSecret(point));
    const shared = kem.expand(drawn, 'shared_secret', Buffer.concat([point, this.#key.getPublicKey()]), 32);

    const hpke = labelled(Buffer.from('HPKE\x00\x10\x00\x01\x00\x02', 'latin1'));
    const context = Buffer.concat([
      Buffer.of(0),
      hpke.extract('', 'psk_id_hash', ''),
      hpke.extract('', 'info_hash', info),
    ]);
    const secret = hpke.extract(shared, 'secret', '');
    return decrypt(
      hpke.expand(secret, 'key', context, 32),
      hpke.expand(secret, 'base_nonce', context, 12),
      sealed.subarray(pointLength),
    );
  }
}

function labelled(suite) {
  const hmac = (key, ...parts) => parts.reduce((sum, part) => sum.update(part), createHmac('sha256', key)).digest();
  return {
    extract: (salt, label, material) => hmac(salt, 'HPKE-v1', suite, label, material),
    expand: (key, label, context, length) =>
      hmac(key, Buffer.of(0, length), 'HPKE-v1', suite, label, context, Buffer.of(1)).subarray(0, length),
  };
}

function decrypt(key, nonce, sealed) {
  const cipher = createDecipheriv('aes-256-gcm', key, nonce).setAuthTag(sealed.subarray(-tagLength));
  return Buffer.concat([cipher.update(sealed.subarray(0, -tagLength)), cipher.final()]);
}

function seal(text, key) {
  const nonce = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', key, nonce);
  return Buffer.concat([nonce, cipher.update(text), cipher.final(), cipher.getAuthTag()]);
}
