import http from 'node:http';
import https from 'node:https';
import { isWhole } from '../../resources/workers/near/isWhole.mjs';
import { bodyOf } from '../http.mjs';
import { inFormOf, newReplyId } from './replies.mjs';

const efforts = { none: 'low', xhigh: 'high', max: 'high' };
const longestReply = 32_000_000;
const noEnd = 'its finish_reason is missing or wrong';

/** A model behind any OpenAI-compatible address. */
export function otherModel({ url, name, key }) {
  const address = new URL(`${url.replace(/\/$/, '')}/chat/completions`);
  const headers = { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) };
  let takesEffort = true;

  // Not with `fetch`, which gives up when a small machine reads a long conversation for more than five minutes.
  const send = (request, signal) =>
    new Promise((resolve, reject) => {
      const { request: open } = address.protocol === 'https:' ? https : http;
      open(address, { method: 'POST', headers, signal }, resolve).on('error', reject).end(JSON.stringify(request));
    });

  return async (request, signal) => {
    const { reasoning_effort, ...rest } = inCommonWords({ ...request, model: name });
    const complain = (reason) => signal?.aborted || console.error(`The model at ${url} ${reason}`);
    let reply;
    try {
      reply = await send({ ...rest, ...(takesEffort && { reasoning_effort }) }, signal);
      if (reply.statusCode === 400 && reasoning_effort && takesEffort) {
        // Models that don't reason refuse the whole request for this member.
        reply.destroy();
        reply = await send(rest, signal);
        takesEffort = reply.statusCode !== 200;
      }
    } catch (error) {
      complain(`can't be reached: ${error.message}`);
      return { status: 502 };
    }
    if (reply.statusCode === 200) return passOn(request, reply, complain);

    const reason = (await beginningOf(reply)).slice(0, 500);
    complain(`answered ${reply.statusCode}: ${reason}`);
    if (/context.?(length|size|window)/i.test(reason)) return { status: 413 };
    const isBusy = [429, 503].includes(reply.statusCode);
    // A wrong key or name concerns whoever started this service, not the account that asks.
    return isBusy ? { status: reply.statusCode, retry: reply.headers['retry-after'] } : { status: 502 };
  };
}

// A reply in another form than the one asked for can't be verified, nor one with the id of another.
async function passOn(request, reply, complain) {
  const type = reply.headers['content-type'] ?? '';
  if (request.stream && type.startsWith('text/event-stream'))
    return { status: 200, type, pieces: eventsWithId(reply, complain) };
  let text = '';
  try {
    text = String(await bodyOf(reply));
    const whole = JSON.parse(text);
    if (!whole.choices?.[0]?.message) throw new Error('it holds no message');
    if (!isWhole([whole])) throw new Error(noEnd);
    return inFormOf(request, whole);
  } catch (error) {
    complain(`gave a reply that can't be used, because ${error.message}: ${text.slice(0, 500)}`);
    return { status: 502 };
  }
}

// A server that refuses may never end what it says about that.
const beginningOf = (reply) =>
  new Promise((resolve) => {
    reply.setTimeout(1000, () => reply.destroy());
    reply
      .setEncoding('utf8')
      .once('data', resolve)
      .once('close', () => resolve(''));
  }).finally(() => reply.destroy());

// `readline` would end a line at U+2028 too, which may stand within JSON.
async function* linesOf(stream) {
  let line = [];
  let length = 0;
  for await (const piece of stream.setEncoding('utf8')) {
    length += piece.length;
    if (length > longestReply) throw new Error('it is too long');
    const [end, ...more] = piece.split('\n');
    line.push(end);
    for (const next of more) {
      yield line.join('');
      line = [next];
    }
  }
  if (line.join('')) yield line.join('');
}

async function* eventsWithId(reply, complain) {
  const id = newReplyId();
  const events = [];
  try {
    for await (const line of linesOf(reply)) {
      if (!/^data: ?\{/.test(line)) {
        yield `${line}\n`;
        continue;
      }
      const event = JSON.parse(line.slice('data:'.length));
      if (event.error) complain(`failed while it answered: ${JSON.stringify(event.error).slice(0, 500)}`);
      events.push(event);
      yield `data: ${JSON.stringify({ ...event, id })}\n`;
    }
    if (!reply.complete) throw new Error('the connection was lost');
    if (!isWhole(events)) throw new Error(noEnd);
  } catch (error) {
    complain(`broke off its reply: ${error.message}`);
    throw error;
  }
}

/** Leaves out, or says in other words, what only the verified service knows. */
function inCommonWords({ cache_salt, chat_template_kwargs, ...request }) {
  const effort = chat_template_kwargs
    ? chat_template_kwargs.enable_thinking
      ? 'medium'
      : 'low'
    : request.reasoning_effort;
  return { ...request, reasoning_effort: efforts[effort] ?? effort };
}
