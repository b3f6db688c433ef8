/**
 * Whether a reply, in all its parts, says that the model had come to an end. After any other the agent would ask for the
 * rest, again and again.
 */
export function isWhole(parts) {
  const choices = parts.map((part) => part.choices?.[0] ?? {});
  const hasCalls = choices.some(({ delta, message }) => (delta ?? message)?.tool_calls?.length);
  const reasons = ['stop', 'length', 'content_filter', ...(hasCalls ? ['tool_calls', 'function_call'] : [])];
  return choices.some(({ finish_reason }) => reasons.includes(finish_reason));
}
