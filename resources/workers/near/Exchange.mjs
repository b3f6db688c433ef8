import { bytesOf } from './fetching.mjs';
import { isWhole } from './isWhole.mjs';
import { Machines } from './Machines.mjs';
import { membersOf, objectOf } from './members.mjs';
import { at, must, Refusal } from './problems.mjs';
import { checkSignature, findSignature } from './signature.mjs';

// The program takes lines of up to 32 million bytes, and a reply grows when it is written as one.
const longestReply = 30_000_000;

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
    const { body, ...rest } = Object.fromEntries(membersOf(line));
    const { token, salt, ...about } = JSON.parse(objectOf(Object.entries(rest)));
    const message = membersOf(body);
    const named = JSON.parse(message.get('model'));
    const model = this.#models[named] ?? named;

    // Sums are made of the bytes on the wire, so nothing may pack them, and the signed text has the model's own name.
    const headers = { authorization: `Bearer ${token}`, 'x-no-aliasing': 'true', 'accept-encoding': 'identity' };
    const keys = await this.#machines.keysOf(model, headers);
    const request = requestFor(message, model, salt);
    const reply = await this.#send(request, { ...headers, ...toldInHeaders(about), ...leadingTo(keys) }, model);

    const data = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(reply);
    const parts = streams(message) ? eventsIn(data) : [JSON.parse(data)];
    must(parts[0]?.id && isWhole(parts) && !parts.some((part) => part.error), 'the reply is incomplete');
    await at('signature', async () => {
      checkSignature(await findSignature(this.#service, parts[0].id, headers), { model, request, reply, keys });
    });
    return { status: 200, data, usage: usageIn(parts) };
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

const streams = (message) => [true, 1].includes(JSON.parse(message.get('stream') ?? 'false'));

function requestFor(message, model, salt) {
  const members = new Map(message);
  const set = (name, value) => members.set(name, Buffer.from(JSON.stringify(value)));
  set('model', model);
  set('cache_salt', salt);
  if (streams(message))
    set('stream_options', { ...JSON.parse(message.get('stream_options') ?? '{}'), include_usage: true });
  return objectOf(members);
}

const toldInHeaders = (about) =>
  Object.fromEntries(Object.entries(about).map(([name, value]) => [`x-morvik-${name}`, String(value)]));

// Leads the message to a machine whose key was checked. That machine then signs the reply itself, also a streamed one.
const leadingTo = (keys) => ({ 'x-model-pub-key': keys.provider_tee[0].toString('hex') });

const eventsIn = (data) =>
  data
    .split('\n')
    .filter((line) => /^data: ?\{/.test(line))
    .map((line) => JSON.parse(line.slice('data:'.length)));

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
