import { call } from '../steps.mjs';

export default {
  example: 'Search the web for barn owls',
  words: /^(?:please,? )?search the web for (.+?)[.!?]?$/i,
  tool: 'morvik_web_search',

  *work(query) {
    const found = yield call('', 'morvik_web_search', { queries: [query] });
    return `The search said:\n\n${found.trim()}`;
  },
};
