import { fromHex, hash } from './bytes.mjs';
import { must } from './problems.mjs';

const runtimeRegister = 3;
const runtimeEvent = 0x08000001;

/**
 * Ties what the service reports of a machine to what its processor says in the quote. Gives the key that the machine signs
 * with, and a hash of the firmware, kernel, start-up and setup that it runs.
 */
export function checkReport(report, nonce, quote) {
  must(report.signing_algo === 'ed25519', 'an unexpected algorithm');
  const key = fromHex(report.signing_address, 32);
  must(Buffer.concat([key, fromHex(nonce, 32)]).equals(quote.reportData), 'the quote is for another key or nonce');

  const { app_compose: setup } = parsed(report.info.tcb_info);
  const configuration = Buffer.concat([Buffer.of(1), hash('sha256', setup), Buffer.alloc(15)]);
  must(configuration.equals(quote.mrConfigId), 'the quote is for another setup');

  const events = parsed(report.event_log).filter((event) => event.imr === runtimeRegister);
  const register = events.reduce((sum, event) => hash('sha384', sum, digestOf(event)), Buffer.alloc(48));
  must(register.equals(quote.rtMr3), 'the quote is for other events');

  return { key, system: hash('sha256', quote.mrTd, quote.rtMr1, quote.rtMr2, quote.mrConfigId).toString('hex') };
}

const parsed = (value) => (typeof value === 'string' ? JSON.parse(value) : value);

function digestOf(event) {
  if (event.event_type !== runtimeEvent) return fromHex(event.digest, 48);
  const type = Buffer.alloc(4);
  type.writeUInt32LE(runtimeEvent);
  return hash('sha384', type, `:${event.event}:`, Buffer.from(event.event_payload, 'hex'));
}
