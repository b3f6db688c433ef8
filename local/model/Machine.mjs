import { generateKeyPairSync, sign } from 'node:crypto';
import { hash } from '../../resources/workers/near/bytes.mjs';

const setup = JSON.stringify({ name: 'practice' });
const event = { imr: 3, event_type: 0x08000001, event: 'app-id', event_payload: 'ab', digest: '' };
const newSigner = () => {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519');
  return { key: privateKey, address: Buffer.from(publicKey.export({ format: 'jwk' }).x, 'base64url').toString('hex') };
};

/** A machine of the service with the key that it signs replies with. */
export class Machine {
  /** The sum of the firmware, kernel and start-up that these machines report. */
  static system = hash('sha256', Buffer.alloc(3 * 48)).toString('hex');

  #processor;
  #signer = newSigner();

  constructor(processor) {
    this.#processor = processor;
  }

  get address() {
    return this.#signer.address;
  }

  evidence(nonce, faults) {
    const bound = faults.is('nonce') ? '00'.repeat(32) : nonce;
    const values = {
      reportData: Buffer.from(this.address + bound, 'hex'),
      mrConfigId: Buffer.concat([Buffer.of(1), hash('sha256', setup), Buffer.alloc(15)]),
      rtMr2: Buffer.alloc(48, faults.is('software') ? 1 : 0),
      rtMr3: hash('sha384', Buffer.alloc(48), hash('sha384', Buffer.of(1, 0, 0, 8), ':app-id:', Buffer.of(0xab))),
    };
    const quote = this.#processor.quote(values, { debug: faults.is('debug') });
    if (faults.is('quote')) quote[200] ^= 1;
    return {
      signing_algo: 'ed25519',
      signing_address: this.address,
      intel_quote: quote.toString('hex'),
      nvidia_payload: JSON.stringify({ nonce }),
      info: { tcb_info: { app_compose: faults.is('setup') ? `${setup} ` : setup } },
      event_log: JSON.stringify(faults.is('log') ? [event, event] : [event]),
    };
  }

  signature({ kind, model, request, reply }, faults) {
    const signer = faults.is('key') ? newSigner() : this.#signer;
    const signed = faults.is('reply') ? Buffer.concat([reply, Buffer.from(' ')]) : reply;
    const sums = `${hash('sha256', request).toString('hex')}:${hash('sha256', signed).toString('hex')}`;
    const text = kind === 'provider_tee' ? `${model}:${sums}` : sums;
    const signature = sign(null, Buffer.from(text), signer.key);
    if (faults.is('signature')) signature[0] ^= 1;
    return {
      text,
      signature: signature.toString('hex'),
      signing_algo: 'ed25519',
      signing_address: signer.address,
      signature_kind: kind,
    };
  }
}
