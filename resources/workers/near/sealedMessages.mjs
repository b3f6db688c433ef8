import { must } from './problems.mjs';
import { openWith, sealFor } from './sealing.mjs';
import { changedReply, changedRequest } from './texts.mjs';

/** Seals all that a request tells the model, for the machine whose key has this address. */
export function sealedRequest(request, address) {
  const text = whereFilled(sealFor(address));
  return changedRequest(request, {
    text,
    content: (content) => text(contentIn(content)),
    parameters: (parameters) => text(JSON.stringify(parameters)),
  });
}

/** Gives a function that opens what the model says in a reply, and throws for a text that isn't sealed for this key. */
export function openingWith(key) {
  const text = whereFilled(openWith(key));
  return (reply) => changedReply(reply, text);
}

/** Makes a change of texts one that leaves an empty text alone. */
export const whereFilled = (change) => (text) => {
  must(typeof text === 'string', 'no text');
  return text && change(text);
};

// The machine takes a text that is a list in JSON for a list of parts, so one that looks like that goes as a part.
const contentIn = (content) => {
  if (typeof content !== 'string') return JSON.stringify(content);
  const text = content.trim();
  return text.startsWith('[') && text.endsWith(']') ? JSON.stringify([{ type: 'text', text: content }]) : content;
};
