import { callAll, fenced } from '../steps.mjs';

const commands = ['date', 'uname -s', 'echo Three is enough'];

export default {
  example: 'Try three commands',
  words: /^(?:please,? )?try (?:three|3) commands(?:, please)?[.!]?$/i,
  tool: 'bash',

  // All in one message, so that they wait for approval together.
  *work() {
    const calls = commands.map((command) => ({ tool: 'bash', input: { command, description: `Run ${command}` } }));
    const results = yield callAll('Here are three harmless commands.', calls);
    const session = commands.map((command, index) => `$ ${command}\n${results[index].trim()}`).join('\n');
    return `The three commands ran. They printed:\n\n${fenced(session)}`;
  },
};
