import { sign } from 'node:crypto';
import { hash } from '../../resources/workers/near/bytes.mjs';
import { newKey } from '../../resources/workers/near/sealing.mjs';
import { openedRequest } from './sealedMessages.mjs';

const setup = JSON.stringify({ name: 'practice' });
const configuration = Buffer.concat([Buffer.of(1), hash('sha256', setup), Buffer.alloc(15)]);
const event = { imr: 3, event_type: 0x08000001, event: 'app-id', event_payload: 'ab', digest: '' };

/** A machine of the service with the key that it opens requests and signs replies with. */
export class Machine {
  /** The hash of the firmware, kernel, start-up and setup that these machines report. */
  static system = hash('sha256', Buffer.alloc(3 * 48), configuration).toString('hex');

  #processor;
  #signer = newKey();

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
      mrConfigId: configuration,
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

  opened(request) {
    return openedRequest(request, this.#signer.key);
  }

  signature({ model, request, reply }, faults) {
    const signer = faults.is('key') ? newKey() : this.#signer;
    const signed = faults.is('reply') ? Buffer.concat([reply, Buffer.from(' ')]) : reply;
    const sums = `${hash('sha256', request).toString('hex')}:${hash('sha256', signed).toString('hex')}`;
    const text = `${model}:${sums}`;
    const signature = sign(null, Buffer.from(text), signer.key);
    if (faults.is('signature')) signature[0] ^= 1;
    return {
      text,
      signature: signature.toString('hex'),
      signing_algo: 'ed25519',
      signing_address: signer.address,
      signature_kind: 'provider_tee',
    };
  }
}
