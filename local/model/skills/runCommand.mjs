import { call, fenced } from '../steps.mjs';

export default {
  example: 'Run `ls -l`',
  // A reply shows the example without its backticks, so it is typed without them, too.
  words: /^(?:please,? )?(?:run|execute) (?:the command )?(?:`([^`]+)`[.!]?|(?!(?:the|this|my|it)\b)(.*[^?]))$/i,
  tool: 'bash',

  // The agent does not tell its model the exit status, so the answer claims no success.
  *work(quoted, bare) {
    const command = quoted ?? bare;
    const result = yield call('', 'bash', { command, description: `Run ${command}`.slice(0, 60) });
    const [output, wasEnded] = result.split('\n\n<shell_metadata>');
    const outcome = wasEnded ? 'The command was ended before it was done.' : 'The command ran.';
    if (output === '(no output)') return `${outcome} It printed nothing.`;
    return `${outcome} It printed:\n\n${fenced(output.trim().slice(0, 2000))}`;
  },
};
