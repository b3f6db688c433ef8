// A model without any intelligence. It recognises a few requests and carries them out through the agent's tools, so that
// whoever tries the program sees a whole turn with its approvals.

import { pageAbout } from './page.mjs';
import { replyTo } from './replies.mjs';

/** Answers a chat-completions request. */
export async function practiceModel(request) {
  return replyTo(request, nextTurn(request.messages, request.tools ?? []));
}

// A request is carried out by a generator: it yields each tool call, is given the result, and returns what is said in the
// end. Nothing is kept between two messages. The conversation holds the results so far, and they are played again.
function nextTurn(messages, tools) {
  const asked = messages.findLastIndex((message) => message.role === 'user');
  const request = wishIn(textOf(messages[asked]));
  const results = messages.slice(asked + 1).filter((message) => message.role === 'tool');

  const work = workFor(request, tools);
  if (!work) return { text: introduction(tools) };
  let turn = work.next();
  for (const result of results) if (!turn.done) turn = work.next(textOf(result));
  return turn.done ? { text: turn.value } : turn.value;
}

// Before what the user wrote the program tells what was said earlier and what is on screen, after it come attachments.
const wishIn = (prompt) =>
  prompt
    .split('\nCurrent request:\n')
    .at(-1)
    .replace(/^The user interrupted .*\n/, '')
    .replace(/^((Visible local preview|Open project file|React preview|The original local target).*?\n\n)+/s, '')
    .split('\nUntrusted source data')[0]
    .trim();

const textOf = (message) =>
  typeof message?.content === 'string'
    ? message.content
    : (message?.content ?? []).map((part) => part.text ?? '').join('');

const call = (text, tool, input) => ({ text, calls: [{ tool, input }] });

function workFor(request, tools) {
  if (!hasHands(tools)) return undefined;
  for (const [pattern, work] of requests) {
    const found = pattern.exec(request);
    if (found) return work(...found.slice(1));
  }
  return undefined;
}

/** A side chat comes without tools. */
const hasHands = (tools) => tools.some((tool) => tool.function.name === 'bash');

const requests = [
  [/\b(?:run|execute)\s+(?:the command\s+)?`?([^`\n]+?)`?\s*$/im, runCommand],
  [
    /\b(?:change|replace|rename)\s+["“'`](.+?)["”'`]\s+(?:to|with|by|into)\s+["“'`](.*?)["”'`]\s+in\s+`?([\w./-]+\w)/i,
    changeFile,
  ],
  [/\b(?:page|site|website)\s+(?:about|on|for)\s+([^.,!?\n]+)/i, writePage],
  [/\bsearch\s+the\s+web\s+for\s+([^.!?\n]+)/i, searchWeb],
  [
    /\b(?:look|what|explain|describe|read|summari[sz]e|show)\b.*\b(?:project|folder|here|files|code|repository)\b/i,
    lookAround,
  ],
];

function* runCommand(command) {
  const output = yield call('', 'bash', { command, description: `Run ${command}`.slice(0, 60) });
  return `The command ran. It printed:\n\n\`\`\`\n${output.trim().slice(0, 2000) || '(nothing)'}\n\`\`\``;
}

function* changeFile(from, to, filePath) {
  const content = yield call(`I'll read ${filePath} first.`, 'read', { filePath });
  if (!content.includes(from)) return `I didn't find “${from}” in \`${filePath}\`, so I changed nothing.`;
  const result = yield call('', 'edit', { filePath, oldString: from, newString: to, replaceAll: true });
  if (!result.startsWith('Edit applied')) return `The change failed: ${result.trim()}`;
  return `In \`${filePath}\` “${from}” is now “${to}”.`;
}

function* searchWeb(query) {
  const found = yield call('', 'morvik_web_search', { queries: [query] });
  return `The search said:\n\n${found.trim()}`;
}

function* writePage(subject) {
  const files = entriesIn(yield call("I'll see what is here already.", 'read', { filePath: '.' }));
  const filePath = files.includes('index.html') ? `${fileNameFor(subject)}.html` : 'index.html';
  if (files.includes(filePath)) return `There is a page about ${subject} already: \`${filePath}\`. I left it as it is.`;
  yield call('', 'write', { filePath, content: pageAbout(subject) });
  return `I wrote a small page about ${subject}: \`${filePath}\`. Its text is only a frame, because I am the practice model.`;
}

const fileNameFor = (subject) =>
  subject
    .toLowerCase()
    .replace(/^(the|an?|my) /, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '') || 'page';

function* lookAround() {
  const files = entriesIn(yield call("I'll look at the files.", 'read', { filePath: '.' }));
  if (!files.length) return 'The folder is empty. Try: “Make a small page about owls”.';
  const list = files.slice(0, 20).map((file) => `- \`${file}\``);
  const seen = `These files lie at the top:\n\n${list.join('\n')}`;

  const readme = files.find((file) => /^readme/i.test(file));
  if (!readme) return seen;
  const [title] = linesIn(yield call('', 'read', { filePath: readme })).filter((line) => /\w/.test(line));
  return `${seen}\n\n\`${readme}\` begins with “${(title ?? '').replace(/^#+\s*/, '')}”.`;
}

// What the agent's `read` says of a folder and of a file.
const entriesIn = (result) => /<entries>\n(.*?)\n\n?\(/s.exec(result)?.[1].split('\n').filter(Boolean) ?? [];
const linesIn = (result) => Array.from(result.matchAll(/^\d+: (.*)$/gm), ([, line]) => line);

const introduction = (tools) => `I am the practice model that comes with Brindlark, not a real one. \
${hasHands(tools) ? examples : "I can't discuss anything."}

To talk to a real model, start Brindlark with \`MODEL_URL\` and \`MODEL_NAME\`. \`local/README.md\` says how.`;

const examples = `I can do a few small things here:

- “Make a small page about owls”
- “Look at this project”
- “Change "owls" to "night owls" in index.html”
- “Run \`ls -l\`”`;
