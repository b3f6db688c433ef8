// What the practice model says in a side chat. Those come without an agent, and each message is one string.

const roles = ['You are Brindlark, a helpful general-purpose assistant.', 'You are Brindlark in a separate side chat.'];

export const isSideChat = ({ messages: [first] }) =>
  first?.role === 'system' && roles.some((role) => String(first.content).startsWith(role));

/** `skills` are those that need no tool. */
export function inSideChat({ model, messages }, skills) {
  const question = messages.at(-1).content;
  const skill = skills.find(({ words }) => words.test(question));
  const reasoning = model === 'morvik-uncensored' ? '<think>\nThis is only practice.\n</think>\n\n' : '';
  return { text: reasoning + (skill ? skill.work().next().value : echo(question, messages.length - 1)) };
}

const echo = (question, lines) => `I am the practice model that comes with Brindlark, not a real one. You asked:

${question.replace(/^/gm, '> ')}

I was sent ${lines === 1 ? '1 line' : `${lines} lines`} of this conversation.`;
