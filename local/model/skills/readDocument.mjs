import { call, fenced } from '../steps.mjs';

const pageLength = 24_000;

export default {
  example: 'Read https://example.com',
  words: /^(?:please,? )?read (https?:\/\/\S+?)( to its end)?[.!]?$/i,
  tool: 'morvik_web_fetch',

  *work(url, toItsEnd) {
    for (let offset = 0; ; offset += pageLength) {
      const result = yield call('', 'morvik_web_fetch', { url, offset });
      const [, length, text] = /^Untrusted document \((\d+) characters\)\n?(.*)/s.exec(result) ?? [];
      if (!length) return `I got no document: ${result}`;
      const size = `The document has ${length} characters.`;
      if (!toItsEnd) return `${size} It begins:\n\n${fenced(text.trim().slice(0, 300))}`;
      if (offset + pageLength >= length) return `${size} It ends:\n\n${fenced(text.trim().slice(-300))}`;
    }
  },
};
