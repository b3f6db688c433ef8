import { call } from '../steps.mjs';

const readRequest = { action: 'read' };

// Gives the text of the answer. The user has a minute for each step.
function* ask(request) {
  const command = `brindlark-browser '${JSON.stringify(request)}'`;
  const description = request.action === 'read' ? 'Read the shared window' : 'Press a button in the shared window';
  return (yield call('', 'bash', { command, description })).trim();
}

// A keyboard has no other signs for these.
const spellings = { '*': '×', '/': '÷', '-': '−' };
// GTK 4 says the name of a button twice.
const isButtonFor =
  (key) =>
  ({ action, label }) =>
    action === 'click' && [key, spellings[key]].includes(label.split(' ')[0]);

export default {
  example: 'In the shared window press 7 + 5 =',
  words: /^in the shared window,? press (.+)$/i,
  tool: 'bash',

  *work(keys) {
    let listing = yield* ask(readRequest);
    for (const key of keys.split(/\s+/)) {
      if (!listing.startsWith('[')) return listing;
      const button = JSON.parse(listing).find(isButtonFor(key));
      if (!button) return `The window has no button “${key}”.`;
      const answer = yield* ask({ action: 'click', id: button.id });
      if (!answer.startsWith('Action accepted')) return answer;
      listing = yield* ask(readRequest);
    }
    if (!listing.startsWith('[')) return listing;
    const texts = JSON.parse(listing).filter((control) => control.role === 'AXStaticText');
    return `The window now reads:\n\n${texts.map(({ label }) => `- ${label.trim()}`).join('\n')}`;
  },
};
