import http from 'node:http';
import https from 'node:https';
import { bodyOf } from '../http.mjs';

const efforts = { none: 'low', xhigh: 'high', max: 'high' };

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
    let reply;
    try {
      reply = await send({ ...rest, ...(takesEffort && { reasoning_effort }) }, signal);
      if (reply.statusCode === 400 && reasoning_effort && takesEffort) {
        // Models that don't reason refuse the whole request for this member.
        reply.resume();
        reply = await send(rest, signal);
        takesEffort = reply.statusCode !== 200;
      }
    } catch (error) {
      if (!signal?.aborted) console.error(`The model at ${url} can't be reached: ${error.message}`);
      return { status: 502 };
    }
    if (reply.statusCode === 200) return { status: 200, type: reply.headers['content-type'], pieces: reply };

    console.error(
      `The model at ${url} answered ${reply.statusCode}: ${(await bodyOf(reply)).toString().slice(0, 500)}`,
    );
    const isBusy = [429, 503].includes(reply.statusCode);
    // A wrong key or name concerns whoever started this service, not the account that asks.
    return isBusy ? { status: reply.statusCode, retry: reply.headers['retry-after'] } : { status: 502 };
  };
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
