import { pageAbout } from '../page.mjs';
import { call, entriesIn, wasWritten } from '../steps.mjs';

export default {
  example: 'Make a small page about owls',
  words:
    /^(?:please,? )?(?:make|write|build|create) (?:me )?an? (?:\w+ )*?(?:page|site|website) (?:about|on|for) ([^.,!?\n]+)(?:, please)?[.!]?$/i,
  tool: 'write',

  *work(subject) {
    const listing = yield call("I'll see what is here already.", 'read', { filePath: '.' });
    const files = entriesIn(listing);
    if (!files) return `I could not read the folder: ${listing.trim()}`;
    const filePath = files.includes('index.html') ? `${fileNameFor(subject)}.html` : 'index.html';
    if (files.includes(filePath))
      return `There is a page about ${subject} already: \`${filePath}\`. I left it as it is.`;
    const result = yield call('', 'write', { filePath, content: pageAbout(subject) });
    if (!wasWritten(result)) return `Writing \`${filePath}\` failed: ${result.trim()}`;
    return `I wrote a small page about ${subject}: \`${filePath}\`. Its text is only a frame, because I am the practice model.`;
  },
};

const fileNameFor = (subject) =>
  subject
    .toLowerCase()
    .replace(/^(the|an?|my) /, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '') || 'page';
