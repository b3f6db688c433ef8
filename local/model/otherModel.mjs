import http from 'node:http';
import https from 'node:https';
import { isWhole } from '../../resources/workers/near/isWhole.mjs';
import { bodyOf } from '../http.mjs';
import { inFormOf, newReplyId } from './replies.mjs';

const efforts = { none: 'low', xhigh: 'high', max: 'high' };
const longestReply = 32_000_000;
// Without a graphics card it can take long to read a conversation or to write a file.
const longestSilence = 3_600_000;
const noEnd = 'its finish_reason is missing or wrong';

const withMessages = (asked, change) => ({ ...asked, messages: asked.messages.flatMap(change) });
const unseen = 'A picture, which you can’t see.';
// As one text, because some take no list of parts.
const withoutPictures = (asked) =>
  withMessages(asked, ({ content, ...message }) => ({
    ...message,
    content: Array.isArray(content) ? content.map(({ text = unseen }) => text).join('\n') : content,
  }));
const withThoughts = (asked) =>
  withMessages(asked, ({ reasoning_content, ...message }) =>
    message.role === 'assistant' ? { ...message, reasoning_content: reasoning_content || ' ' } : message,
  );
const withoutThoughts = (asked) => withMessages(asked, ({ reasoning_content, ...message }) => message);
const withAnswers = (asked) =>
  withMessages(asked, (message, index, all) =>
    message.role === 'user' && all[index - 1]?.role === 'tool'
      ? [{ role: 'assistant', content: 'Done.' }, message]
      : message,
  );

// What servers refuse, by a word of the refusal, and the question in another way. Each is tried once, in this order.
const otherWays = [
  // Some know it by another name, others allow less.
  [/max_(completion_)?tokens/, ({ max_tokens, ...asked }) => asked],
  [/stream_options/, ({ stream_options, ...asked }) => asked],
  // Some miss it where the model has not thought, others don't know it.
  [/reasoning_content/, withThoughts],
  [/reasoning_content/, withoutThoughts],
  // The agent shows a picture that a tool has read as if the user had sent it, before the model has answered.
  [/after role 'tool'|must alternate/, withAnswers],
  // Models that read only text refuse a whole conversation in which the agent has looked at a picture. The page of a
  // gateway that fails for a moment names its content too.
  [/image|multimodal|^4(00|22).*content/is, withoutPictures],
  // Some reason unless told not to, and then refuse tools.
  [
    /tools.*reasoning_effort|reasoning_effort to 'none'/s,
    (asked) => (asked.tools ? { ...asked, reasoning_effort: 'none' } : asked),
  ],
  // Those that don't reason refuse this member, some without naming it.
  [/^4(00|22)/, ({ reasoning_effort, ...asked }) => asked],
];

/** A model behind any OpenAI-compatible address. */
export function otherModel({ url, name, key }) {
  const address = new URL(`${url.replace(/\/$/, '')}/chat/completions`);
  const headers = { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) };
  let changes = [];
  // Some servers want a mark of theirs back with each call, which the agent doesn't keep.
  const marks = new Map();
  const mend = ({ choices }) => {
    const said = choices?.[0]?.delta ?? choices?.[0]?.message;
    // Some give a list, with their thoughts beside the text.
    if (Array.isArray(said?.content)) said.content = said.content.map(({ text = '' }) => text).join('');
    for (const call of said?.tool_calls ?? []) {
      // The agent ends the turn at a call without an id. Only the first piece of a call names a function.
      if (call.function?.name) call.id ||= newReplyId();
      if (call.extra_content) marks.set(call.id, call.extra_content);
    }
  };
  const withMarks = (message) => ({
    ...message,
    tool_calls: message.tool_calls?.map((call) => ({ ...call, extra_content: marks.get(call.id) })),
  });

  // Not with `fetch`, which gives up when a small machine reads a long conversation for more than five minutes.
  // Each time on a new connection, because the server may just be closing the former one.
  const send = (request, signal, to = address) =>
    new Promise((resolve, reject) => {
      const { request: open } = address.protocol === 'https:' ? https : http;
      // By itself Node 18 tries only the first address of localhost, where Ollama doesn't listen. It crashes if somebody
      // stops while it tries another, so not with a far server, where that takes long enough.
      const autoSelectFamily = address.hostname === 'localhost' || undefined;
      // A far server or a lost packet needs more than the 250 ms that each address has otherwise.
      const waits = { autoSelectFamily, autoSelectFamilyAttemptTimeout: 2000, timeout: longestSilence };
      const method = request ? 'POST' : 'GET';
      const question = open(to, { method, agent: false, ...waits, headers, signal }, resolve);
      question.on('error', reject);
      // A connection that was lost shows within minutes.
      question.setSocketKeepAlive(true, 60_000);
      question.on('timeout', () => (question.res ?? question).destroy(new Error('it has been silent for an hour')));
      question.end(request && JSON.stringify(request));
    });

  const contextOfOllama = async () => {
    const reply = await send(undefined, AbortSignal.timeout(1000), new URL('../../api/ps', address));
    const { models } = JSON.parse(await bodyOf(reply));
    return models.find((model) => [name, `${name}:latest`].includes(model.name)).context_length || Infinity;
  };
  // The agent sums a chat up when it has used 112,000 of its 128,000 tokens. Ollama often has room for fewer, and leaves
  // out the first messages without a word, the user's request among them.
  const isNearlyFull = async (asked, { usage, system_fingerprint }) => {
    if (system_fingerprint !== 'fp_ollama') return false;
    // The first question after a summary ends with words of the user. Another summary would gain nothing, and the program
    // ends a turn that gets one after the other.
    if (asked.messages.at(-1).role !== 'tool') return false;
    // It doesn't count what it has left out.
    const estimate = JSON.stringify(withoutThoughts(withoutPictures(asked))).length / 4;
    const used = Math.max(usage.prompt_tokens + usage.completion_tokens, estimate);
    // A summary and what the agent keeps beside it mostly take up to 25,000. With less room it would do little else.
    return used > 30_000 && used > (await contextOfOllama().catch(() => Infinity)) - 16_000;
  };

  return async (request, signal) => {
    const asked = withMessages(inCommonWords({ ...request, model: name }), withMarks);
    const complain = (reason) => signal?.aborted || console.error(`The model at ${url} ${reason}`);
    let reply, reason;
    try {
      for (let made = changes, next; ; made = [...made, next]) {
        const question = made.reduce((rest, change) => change(rest), asked);
        reply = await send(question, signal);
        if (reply.statusCode === 200) {
          // Perhaps it has refused only this one picture.
          changes = made.filter((change) => change !== withoutPictures);
          return passOn(request, reply, complain, mend, (event) => isNearlyFull(asked, event));
        }
        reason = `${reply.statusCode}: ${(await beginningOf(reply)).slice(0, 500)}`;
        next = otherWays.find(([word, change]) => word.test(reason) && !made.includes(change))?.[1];
        if (isBusy(reply) || !next) break;
      }
    } catch (error) {
      // Of several addresses that failed there is no message.
      complain(`can't be reached: ${error.message || error.code}`);
      return { status: 502 };
    }
    complain(`answered ${reason}`);
    // Without a time to wait, 429 would mean that the account has used up its allowance here. After 503 the program sends
    // nothing for that time.
    const retry = reply.headers['retry-after'] ?? (reply.statusCode === 429 ? '60' : undefined);
    if (isBusy(reply)) return { status: reply.statusCode, retry };
    // What has helped another question can be in the way of this one.
    changes = [];
    if (/^413|(context|prompt|input).?(length|size|window|( is)? too long)|token (count|limit)/i.test(reason))
      return { status: 413 };
    // A wrong key or name concerns whoever started this service, not the account that asks.
    return { status: 502 };
  };
}

// A reply in another form than the one asked for can't be verified, nor one with the id of another.
async function passOn(request, reply, complain, mend, isNearlyFull) {
  const type = reply.headers['content-type'] ?? '';
  if (request.stream && type.startsWith('text/event-stream'))
    return { status: 200, type, pieces: eventsWithId(reply, complain, mend, isNearlyFull) };
  let text = '';
  try {
    text = String(await bodyOf(reply));
    const whole = JSON.parse(text);
    if (!whole.choices?.[0]?.message) throw new Error('it holds no message');
    if (!isWhole([whole])) throw new Error(noEnd);
    mend(whole);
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

async function* eventsWithId(reply, complain, mend, isNearlyFull) {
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
      mend(event);
      // If the agent summed up after its last word, it would go on by itself.
      if (event.usage && events.some(callsTool) && (await isNearlyFull(event))) event.usage.prompt_tokens = 112_000;
      yield `data: ${JSON.stringify({ ...event, id })}\n`;
    }
    if (!reply.complete) throw new Error('the connection was lost');
    if (!isWhole(events)) throw new Error(noEnd);
  } catch (error) {
    complain(`broke off its reply: ${error.message}`);
    throw error;
  }
}

const callsTool = ({ choices }) => choices?.[0]?.delta?.tool_calls?.length;
const isBusy = ({ statusCode }) => [429, 503].includes(statusCode);

/** Leaves out, or says in other words, what only the verified service knows. */
function inCommonWords({ cache_salt, chat_template_kwargs, ...request }) {
  const effort = chat_template_kwargs
    ? chat_template_kwargs.enable_thinking
      ? 'medium'
      : 'low'
    : request.reasoning_effort;
  return { ...request, reasoning_effort: efforts[effort] ?? effort };
}
