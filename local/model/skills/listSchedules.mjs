import { call, fenced } from '../steps.mjs';

export default {
  example: 'List my schedules',
  words: /^(?:please,? )?list my (?:schedules|automations)[.!]?$/i,
  tool: 'morvik_automation_manage',

  *work() {
    const list = yield call('', 'morvik_automation_manage', { action: 'list' });
    return `I was told:\n\n${fenced(list.trim())}`;
  },
};
