import { call, fenced } from '../steps.mjs';

export default {
  example: 'Every day at 9:00, look at this project',
  words: /^every day at ([01]?\d|2[0-3]):([0-5]\d),? (.+)$/is,
  tool: 'morvik_automation_manage',

  *work(hour, minute, wish) {
    const next = new Date();
    next.setHours(hour, minute, 0, 0);
    if (next <= new Date()) next.setDate(next.getDate() + 1);
    const prompt = wish[0].toUpperCase() + wish.slice(1);
    const result = yield call('', 'morvik_automation_manage', {
      action: 'create',
      name: prompt.split('\n')[0].slice(0, 40),
      prompt,
      frequency: 'daily',
      nextRun: next.toISOString().replace('.000', ''),
    });
    const [, summary] = /^[0-9A-F-]{36} (.*)/s.exec(result) ?? [];
    return summary ? `It is among your automations now:\n\n${fenced(summary)}` : `Nothing was scheduled: ${result}`;
  },
};
