import { randomBytes } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { failed, fetchJson } from './fetching.mjs';
import { checkGraphics } from './graphics.mjs';
import { at, mayPass, must, Refusal } from './problems.mjs';
import { readQuote } from './quote.mjs';
import { checkReport } from './report.mjs';

const trustLasts = 15 * 60_000;

// What concerns the account or asks for patience is news for the user; anything else only means that there is no evidence.
const statusesForTheUser = [401, 402, 429, 503];

/** The machines behind the models, and the keys that they sign with once their hardware has been verified. */
export class Machines {
  #settings;
  #trusted = new Map();

  constructor(settings) {
    this.#settings = settings;
  }

  /** The keys by the kind of machine: "gateway", and "provider_tee" for those that run the model. */
  async keysOf(model, headers) {
    const trusted = this.#trusted.get(model);
    if (trusted?.until > Date.now()) return trusted.keys;
    const keys = await this.#verify(model, headers).catch(async (error) => {
      if (error.stage !== 'collateral' || error instanceof Refusal || !mayPass(error)) throw error;
      await pause(1000);
      return this.#verify(model, headers);
    });
    this.#trusted.set(model, { keys, until: Date.now() + trustLasts });
    return keys;
  }

  forget(model) {
    this.#trusted.delete(model);
  }

  async #verify(model, headers) {
    const { service, makers } = this.#settings;
    // New each time, so that old evidence can't be shown again.
    const nonce = randomBytes(32).toString('hex');
    const query = new URLSearchParams({ model, nonce, provider: 'near', signing_algo: 'ed25519' });
    const evidence = await at('collateral', () =>
      fetchJson(`${service}/attestation/report?${query}`, { headers }, (reply) =>
        statusesForTheUser.includes(reply.status) ? new Refusal(reply) : failed(reply),
      ),
    );

    return at('attestation', async () => {
      const machines = evidence.model_attestations;
      must(machines?.length, 'no evidence for the model');
      const [gateway, ...keys] = await Promise.all([
        this.#keyOf(evidence.gateway_attestation, nonce),
        ...machines.map((machine) => this.#keyOf(machine, nonce)),
        ...machines.map((machine) => checkGraphics(machine.nvidia_payload, nonce, makers.nvidia)),
      ]);
      return { gateway: [gateway], provider_tee: keys.slice(0, machines.length) };
    });
  }

  async #keyOf(report, nonce) {
    const { makers, systems } = this.#settings;
    const quote = await readQuote(Buffer.from(report.intel_quote, 'hex'), makers.intel);
    const { key, system } = checkReport(report, nonce, quote);
    must(!systems || systems.includes(system), 'unknown software');
    return key;
  }
}
