import { call, fenced } from '../steps.mjs';

export default {
  example: 'Test the page',
  words: /^(?:please,? )?(?:test|check) (?:the|this|my) (?:page|site|website)(?:, please)?[.!]?$/i,
  tool: 'bash',

  *work() {
    const result = yield call('', 'bash', { command: 'brindlark-browser', description: 'Open the page and read it' });
    const outcome = result.startsWith('Passed ') ? 'The page opens.' : 'The check failed.';
    return `${outcome} This came back:\n\n${fenced(result.trim().slice(0, 2000))}`;
  },
};
