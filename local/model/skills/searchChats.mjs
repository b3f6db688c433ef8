import { call, fenced } from '../steps.mjs';

export default {
  example: 'Search my chats for owls',
  words: /^(?:please,? )?search (all )?my chats for (.+?)[.!?]?$/i,
  tool: 'morvik_search_chats',

  *work(all, query) {
    const found = yield call('', 'morvik_search_chats', all ? { query, scope: 'all' } : { query });
    return `The search said:\n\n${fenced(found.trim())}`;
  },
};
