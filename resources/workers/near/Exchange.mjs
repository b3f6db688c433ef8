import { bytesOf } from './fetching.mjs';
import { isWhole } from './isWhole.mjs';
import { Machines } from './Machines.mjs';
import { at, must, Refusal } from './problems.mjs';
import { openingWith, sealedRequest } from './sealedMessages.mjs';
import { newKey } from './sealing.mjs';
import { checkSignature, findSignature } from './signature.mjs';

// The program takes lines of up to 32 million bytes. On the wire a text takes twice its length, and each piece of a streamed
// one 144 digits more.
const longestLine = 32_000_000;
const longestReply = 3 * longestLine;

/** Takes messages to the model service and brings back replies that were checked. */
export class Exchange {
  #service;
  #models;
  #machines;

  constructor({ service, models = {}, makers, systems }) {
    this.#service = service;
    this.#models = models;
    this.#machines = new Machines({ service, makers, systems });
  }

  /**
   * `line` is an object with the account's `token`, the `salt` of the chat's cache, the `body` of the request for the model
   * and some more for the service. Gives the service's `status` with the `data` and `usage` of a reply, or status 0 and the
   * `stage` of the check that failed.
   */
  async answer(line) {
    try {
      return await this.#run(line);
    } catch (error) {
      if (error instanceof Refusal) return { status: error.status, retry: error.retry };
      return { status: 0, stage: error.stage };
    }
  }

  async #run(line) {
    const { token, salt, body, ...about } = JSON.parse(line);
    const model = this.#models[body.model] ?? body.model;
    const isStream = [true, 1].includes(body.stream);

    // Hashes cover the bytes on the wire, so nothing may compress them, and the signed text has the model's own name.
    const headers = { authorization: `Bearer ${token}`, 'x-no-aliasing': 'true', 'accept-encoding': 'identity' };
    const keys = await this.#machines.keysOf(model, headers);
    const machine = keys.provider_tee[0].toString('hex');
    const own = newKey();
    const asked = { ...body, model, cache_salt: salt, ...(isStream && { stream_options: { include_usage: true } }) };
    const request = Buffer.from(JSON.stringify(sealedRequest(asked, machine)));
    const told = { ...toldInHeaders(about), ...sealedBetween(own.address, machine) };
    const reply = await this.#send(request, { ...headers, ...told }, model);

    const data = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(reply);
    const parts = isStream ? eventsIn(data) : [JSON.parse(data)];
    must(parts[0]?.id && isWhole(parts) && !parts.some((part) => part.error), 'the reply is incomplete');
    const opened = await at('signature', async () => {
      checkSignature(await findSignature(this.#service, parts[0].id, headers), { model, request, reply, keys });
      return parts.map(openingWith(own.key));
    });
    const answer = {
      status: 200,
      data: isStream ? streamOf(opened) : JSON.stringify(opened[0]),
      usage: usageIn(parts),
    };
    must(Buffer.byteLength(JSON.stringify(answer)) < longestLine, 'the reply is too long');
    return answer;
  }

  async #send(request, headers, model) {
    const reply = await fetch(`${this.#service}/chat/completions`, {
      method: 'POST',
      redirect: 'error',
      headers: { ...headers, 'content-type': 'application/json' },
      body: request,
    });
    if (reply.status === 200) return bytesOf(reply, longestReply);
    this.#machines.forget(model); // They may have been replaced by others with other keys.
    throw new Refusal(reply);
  }
}

const toldInHeaders = (about) =>
  Object.fromEntries(Object.entries(about).map(([name, value]) => [`x-morvik-${name}`, String(value)]));

// Leads the message to the machine that can open it. That machine then signs the reply itself, also a streamed one.
const sealedBetween = (own, machine) => ({
  'x-signing-algo': 'ed25519',
  'x-client-pub-key': own,
  'x-model-pub-key': machine,
  'x-encryption-version': '2',
  'x-encrypt-all-fields': 'true',
});

const eventsIn = (data) =>
  data
    .split('\n')
    .filter((line) => /^data: ?\{/.test(line))
    .map((line) => JSON.parse(line.slice('data:'.length)));

const streamOf = (events) =>
  [...events.map((event) => JSON.stringify(event)), '[DONE]'].map((event) => `data: ${event}\n\n`).join('');

// The program takes whole numbers only, and would lose the reply over a wrong one.
const countOf = (value) => (Number.isSafeInteger(value) ? value : undefined);

function usageIn(parts) {
  const usage = parts.findLast((part) => part.usage)?.usage;
  return (
    usage && {
      input: countOf(usage.prompt_tokens),
      output: countOf(usage.completion_tokens),
      cached: countOf(usage.prompt_tokens_details?.cached_tokens),
    }
  );
}
