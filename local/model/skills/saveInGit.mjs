import { call } from '../steps.mjs';

// The user has three minutes to answer the card, and git may take its time after that.
function* ship(request) {
  const command = `brindlark-ship '${JSON.stringify(request)}'`;
  return (yield call('', 'bash', { command, timeout: 310_000, description: `Ask to ${request.action}` })).trim();
}

const commit = { action: 'commit', message: 'Save my work' };

export default {
  example: 'Save my work in Git',
  remark: '(Brindlark itself understands “commit the changes” and “push”)',
  words: /^(?:please,? )?save (?:my|the|this) work (?:in|to|with) git[.!]?$/i,
  tool: 'bash',

  *work() {
    const answer = yield* ship(commit);
    if (!answer.startsWith('This folder has no Git history yet.')) return answer;
    const initialized = yield* ship({ action: 'initialize' });
    if (!initialized.startsWith('Initialized')) return initialized;
    return `${initialized}\n\n${yield* ship(commit)}`;
  },
};
