import { must } from './problems.mjs';

const kept = (value) => value;

const saidIn = (text) => ({
  role: kept,
  content: text,
  reasoning_content: text,
  reasoning: text,
  refusal: text,
  tool_calls: [{ index: kept, id: kept, type: kept, function: { name: text, arguments: text } }],
});

/**
 * A request with its texts replaced by what these functions make of them. Whatever is not named here is left out, so that
 * nothing which a later agent adds goes out in the clear.
 */
export const changedRequest = (request, { text, content, parameters }) =>
  changed(request, {
    model: kept,
    cache_salt: kept,
    stream: kept,
    stream_options: { include_usage: kept },
    max_tokens: kept,
    temperature: kept,
    top_p: kept,
    reasoning_effort: kept,
    chat_template_kwargs: { enable_thinking: kept },
    messages: [{ ...saidIn(text), content, name: text, tool_call_id: kept }],
    tools: [{ type: kept, function: { name: text, description: text, parameters } }],
    tool_choice: (choice) =>
      typeof choice === 'string' ? choice : changed(choice, { type: kept, function: { name: text } }),
  });

/** The same for a whole reply, or for one event of a streamed one. */
export const changedReply = (reply, text) =>
  changed(reply, {
    id: kept,
    object: kept,
    created: kept,
    model: kept,
    choices: [{ index: kept, message: saidIn(text), delta: saidIn(text), finish_reason: kept }],
    usage: kept,
  });

function changed(value, changes) {
  if (value === null) return null;
  if (typeof changes === 'function') return changes(value);
  must(typeof value === 'object' && Array.isArray(value) === Array.isArray(changes), 'an unexpected form');
  if (Array.isArray(changes)) return value.map((element) => changed(element, changes[0]));
  const names = Object.keys(changes).filter((name) => Object.hasOwn(value, name));
  return Object.fromEntries(names.map((name) => [name, changed(value[name], changes[name])]));
}
