import { call, entriesIn, wasWritten } from '../steps.mjs';

const filePath = 'squares.txt';

export default {
  example: 'Write a long file',
  words: /^(?:please,? )?(?:write|make|create) (?:me )?a long file(?:, please)?[.!]?$/i,
  tool: 'write',

  *work() {
    const listing = yield call("I'll see what is here already.", 'read', { filePath: '.' });
    const files = entriesIn(listing);
    if (!files) return `I could not read the folder: ${listing.trim()}`;
    if (files.includes(filePath)) return `There is a long file already: \`${filePath}\`. I left it as it is.`;
    const lines = Array.from({ length: 2000 }, (_, index) => `${index + 1} squared is ${(index + 1) ** 2}.\n`);
    const result = yield call('', 'write', { filePath, content: lines.join('') });
    if (!wasWritten(result)) return `Writing \`${filePath}\` failed: ${result.trim()}`;
    return `I wrote \`${filePath}\`: the squares of 1 to 2,000, one a line.`;
  },
};
