import { whereFilled } from '../../resources/workers/near/sealedMessages.mjs';
import { newKey, openWith, sealFor } from '../../resources/workers/near/sealing.mjs';
import { changedReply, changedRequest } from '../../resources/workers/near/texts.mjs';

/** Opens a request that was sealed for this key. One text that came open fails the whole. */
export function openedRequest(request, key) {
  const text = whereFilled(openWith(key));
  return changedRequest(request, {
    text,
    content: (content) => contentOf(text(content)),
    parameters: (parameters) => JSON.parse(text(parameters)),
  });
}

/** Gives a function that seals the pieces of a reply for the key with this address. */
export function sealingFor(address, faults) {
  const seal = whereFilled(faults.is('open') ? String : sealFor(faults.is('seal') ? newKey().address : address));
  return (piece) =>
    piece
      .split('\n')
      .map((line) => (/^(data: ?)?\{/.test(line) ? sealedLine(line, seal) : line))
      .join('\n');
}

function sealedLine(line, seal) {
  const begin = line.indexOf('{');
  const said = JSON.parse(line.slice(begin));
  return line.slice(0, begin) + JSON.stringify({ ...said, ...changedReply(said, seal) });
}

// A list of parts was sealed as its JSON. A text that looks like such a list came as its only part, and some models take
// no list for what a tool has said.
function contentOf(text) {
  try {
    const parts = JSON.parse(text);
    if (!Array.isArray(parts)) return text;
    return parts.length === 1 && parts[0].type === 'text' ? parts[0].text : parts;
  } catch {
    return text;
  }
}
