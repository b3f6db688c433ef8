import { randomUUID } from 'node:crypto';

const tokensIn = (value) => Math.ceil(JSON.stringify(value).length / 4);

/** A finished reply in the form that was asked for: as one document, or as a stream of events. */
export function replyTo(request, { text = '', calls = [] }) {
  const tool_calls = calls.map(({ tool, input, id = `call_${randomUUID().slice(0, 8)}` }) => ({
    id,
    type: 'function',
    function: { name: tool, arguments: typeof input === 'string' ? input : JSON.stringify(input) },
  }));
  const message = { role: 'assistant', content: text, ...(calls.length && { tool_calls }) };
  const finish_reason = calls.length ? 'tool_calls' : 'stop';
  const [prompt_tokens, completion_tokens] = [tokensIn(request.messages), tokensIn(message)];
  const usage = { prompt_tokens, completion_tokens, total_tokens: prompt_tokens + completion_tokens };
  return inFormOf(request, { choices: [{ index: 0, message, finish_reason }], usage });
}

/** The id under which a reply's signature is asked for. Some servers give all their replies the same. */
export const newReplyId = () => `chat-${randomUUID()}`;

/** A whole chat completion as the request wants it, and with an id of its own. */
export function inFormOf(request, { choices, usage, ...rest }) {
  const head = { created: Math.floor(Date.now() / 1000), model: request.model, ...rest, id: newReplyId() };
  if (!request.stream) {
    const reply = { ...head, object: 'chat.completion', choices, usage };
    return { status: 200, type: 'application/json', pieces: [JSON.stringify(reply)] };
  }
  const [{ message, finish_reason }] = choices;
  const delta = { ...message, tool_calls: message.tool_calls?.map((call, index) => ({ index, ...call })) };
  const events = [
    { choices: [{ index: 0, delta, finish_reason: null }] },
    { choices: [{ index: 0, delta: {}, finish_reason }], usage },
  ].map((event) => JSON.stringify({ ...head, object: 'chat.completion.chunk', ...event }));
  return { status: 200, type: 'text/event-stream', pieces: [...events, '[DONE]'].map((event) => `data: ${event}\n\n`) };
}
