import { callAll } from '../steps.mjs';

const questions = [
  { question: 'Which owl should I write about?', options: ['The barn owl', 'The snowy owl', 'The little owl'] },
  { question: 'And what should the page be called?' },
];

export default {
  example: 'Ask me a question',
  words: /^(?:please,? )?ask me (a question|two questions)[.!]?$/i,
  tool: 'morvik_ask_question',

  *work(count) {
    const asked = questions.slice(0, /two/i.test(count) ? 2 : 1);
    const calls = asked.map((input) => ({ tool: 'morvik_ask_question', input }));
    const answers = [yield callAll('', calls)].flat();
    return asked.map(({ question }, index) => `To “${question}” I was told: ${answers[index]}`).join('\n\n');
  },
};
