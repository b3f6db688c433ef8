// Vouches for the local model service as a processor and its maker do for the real one. So the worker's checks run here
// on evidence of the same form, and only the maker is another.

import { createPublicKey, sign } from 'node:crypto';
import {
  asPem,
  Authority,
  enumerated,
  extension,
  identifier,
  integer,
  newKey,
  octets,
  sequence,
} from '../certificates.mjs';
import { hash } from '../../resources/workers/near/bytes.mjs';

const family = Buffer.from('b0c06f000000', 'hex');
const noHash = '00'.repeat(48);
const sgx = '1.2.840.113741.1.13.1';

/** The registers that a quote reports of a system, in their order. Those of no interest here stay empty. */
const registers = {
  teeTcbSvn: 16,
  mrSeam: 48,
  mrSignerSeam: 48,
  seamAttributes: 8,
  tdAttributes: 8,
  xfam: 8,
  mrTd: 48,
  mrConfigId: 48,
  mrOwner: 48,
  mrOwnerConfig: 48,
  rtMr0: 48,
  rtMr1: 48,
  rtMr2: 48,
  rtMr3: 48,
  reportData: 64,
};

export class Processor {
  #maker = new Authority('Brindlark practice maker');
  #certified = newKey();
  #quoting = newKey();
  #publisher = newKey();

  /** What all evidence of this processor goes back to. */
  root = this.#maker.certificate;

  #chain = this.#chainOf({
    name: 'Practice processor',
    key: this.#certified,
    extensions: [extension(sgx, description())],
  });
  #publisherChain = this.#chainOf({ name: 'Practice publisher', key: this.#publisher });

  #chainOf(subject) {
    return asPem(this.#maker.certify(subject)) + asPem(this.root);
  }

  /** A signed statement on the running system. `debug` says that its memory can be read from outside. */
  quote(values, { debug = false } = {}) {
    const alwaysSet = 0x10;
    const attributes = Buffer.of(debug ? 1 : 0, 0, 0, alwaysSet, 0, 0, 0, 0);
    const report = Object.entries(registers).map(([name, length]) =>
      Buffer.concat([{ tdAttributes: attributes, ...values }[name] ?? Buffer.alloc(0)], length),
    );
    // The version of the form, the kind of its signature (P-256), the kind of the machine (TDX) and more that nobody asks for.
    const head = Buffer.concat([numbers([4, 2], [2, 2], [0x81, 4])], 48);
    const statement = Buffer.concat([head, ...report]);

    // The key is vouched for by a small program inside the processor, whose report ends with 64 bytes of its own choice.
    const publicKey = pointOf(this.#quoting);
    const salt = Buffer.alloc(32);
    const enclave = Buffer.concat([Buffer.alloc(320), hash('sha256', publicKey, salt)], 384);
    const proof = Buffer.concat([
      enclave,
      signRaw(enclave, this.#certified),
      numbers([32, 2]),
      salt,
      ...part(5, this.#chain),
    ]);
    const signature = Buffer.concat([signRaw(statement, this.#quoting), publicKey, ...part(6, proof)]);
    return Buffer.concat([statement, numbers([signature.length, 4]), signature]);
  }

  /** The maker's data on its processors by the paths it publishes them at. `state` is that of the firmware. */
  collateral(state = 'UpToDate') {
    const revocations = this.#maker.revocations();
    const zeros = Array(16).fill({ svn: 0 });
    const level = { tcbDate: '2026-01-01T00:00:00Z', tcbStatus: state };
    const span = { issueDate: dateIn(0), nextUpdate: dateIn(30), tcbEvaluationDataNumber: 1 };
    const tcbInfo = {
      id: 'TDX',
      version: 3,
      ...span,
      fmspc: family.toString('hex'),
      pceId: '0000',
      tcbType: 0,
      tdxModule: { mrsigner: noHash, attributes: '00'.repeat(8), attributesMask: 'FF'.repeat(8) },
      tcbLevels: [{ ...level, tcb: { sgxtcbcomponents: zeros, tdxtcbcomponents: zeros, pcesvn: 0 } }],
    };
    const enclaveIdentity = {
      id: 'TD_QE',
      version: 2,
      ...span,
      miscselect: '00000000',
      miscselectMask: 'FFFFFFFF',
      attributes: '00'.repeat(16),
      attributesMask: 'FF'.repeat(16),
      mrsigner: '00'.repeat(32),
      isvprodid: 0,
      tcbLevels: [{ ...level, tcbStatus: 'UpToDate', tcb: { isvsvn: 0 } }],
    };
    return {
      '/sgx/certification/v4/pckcrl': { body: revocations, chain: ['SGX-PCK-CRL-Issuer-Chain', asPem(this.root)] },
      '/sgx/certification/v4/rootcacrl': { body: revocations.toString('hex') },
      '/tdx/certification/v4/tcb': this.#published({ tcbInfo }, 'TCB-Info-Issuer-Chain'),
      '/tdx/certification/v4/qe/identity': this.#published({ enclaveIdentity }, 'SGX-Enclave-Identity-Issuer-Chain'),
    };
  }

  #published(record, header) {
    const [content] = Object.values(record);
    const signature = signRaw(JSON.stringify(content), this.#publisher).toString('hex');
    return { body: JSON.stringify({ ...record, signature }), chain: [header, this.#publisherChain] };
  }
}

const numbers = (...values) =>
  Buffer.concat(
    values.map(([value, length]) => {
      const bytes = Buffer.alloc(length);
      bytes.writeUIntLE(value, 0, length);
      return bytes;
    }),
  );
const part = (kind, content) => [numbers([kind, 2], [content.length, 4]), Buffer.from(content)];
const signRaw = (content, key) => sign('sha256', Buffer.from(content), { key, dsaEncoding: 'ieee-p1363' });
const dateIn = (days) => new Date(Date.now() + days * 86_400_000).toISOString();

function pointOf(key) {
  const { x, y } = createPublicKey(key).export({ format: 'jwk' });
  return Buffer.concat([Buffer.from(x, 'base64url'), Buffer.from(y, 'base64url')]);
}

/** What the processor's certificate says of it. */
function description() {
  const member = (number, value) => sequence(identifier(`${sgx}.${number}`), value);
  const firmware = sequence(member('2.17', integer(0)), member('2.18', octets(Buffer.alloc(16))));
  return sequence(
    member(1, octets(Buffer.alloc(16))),
    member(2, firmware),
    member(3, octets(Buffer.alloc(2))),
    member(4, octets(family)),
    member(5, enumerated(0)),
  );
}
