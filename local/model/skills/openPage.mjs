import { browserTool, readPage } from '../browser.mjs';
import { call } from '../steps.mjs';

export default {
  example: 'Open example.com and read it',
  words: /^(?:please,? )?open (\S+) and read it[.!]?$/i,
  tool: browserTool,

  *work(url) {
    const result = yield call('', browserTool, { action: 'open', url });
    return result.startsWith('Opening') ? yield* readPage() : `I could not open it: ${result}`;
  },
};
