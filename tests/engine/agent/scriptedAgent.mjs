// An agent that does what the prompt says, a list of steps in JSON, for what the real one does not do on demand. The
// protocol library refuses messages that are not valid, ours as well as those of the program under test.
//
//   {"update": {…}}      tells news of the conversation
//   {"ask": {…}}         asks for permission for a tool call, and goes on
//   {"askLong": {…}}     asks to add so many `lines` to the file at `path`, more than a message could hold
//   {"write": {…}}       says that it writes a file, and goes on
//   {"file": {…}}        writes a file, after a time in milliseconds, or replaces it by a link
//   {"list": […]}        what the server lists as waiting for permission
//   {"status": "busy"}   what the server says of the conversation
//   {"question": {…}}    asks its model, and goes on when that has answered
//   {"wait": 100}        milliseconds
//   {"answers": 2}       waits until so many answers have come
//   {"exit": 0}          ends the agent
//
// It repeats each answer in its reply.

import { Readable, Writable } from 'node:stream';
import { rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { agent, methods, ndJsonStream } from '@agentclientprotocol/sdk';

const sessionId = 'ses_1';
const model = 'morvik/deepseek-v4-1-flash-1214';
const state = { list: [], status: 'idle', answers: 0, conversations: 0, client: undefined };

const { client } = methods;
const say = (text) =>
  state.client.notify(client.session.update, {
    sessionId,
    update: { sessionUpdate: 'agent_message_chunk', content: { type: 'text', text: `${text}\n` } },
  });

async function note(answer) {
  await say(await answer.catch((error) => error.message));
  state.answers += 1;
}

const options = [
  { optionId: 'once', kind: 'allow_once', name: 'Once' },
  { optionId: 'always', kind: 'allow_always', name: 'Always' },
  { optionId: 'reject', kind: 'reject_once', name: 'Reject' },
];

const steps = {
  update: (update) => state.client.notify(client.session.update, { sessionId, update }),
  ask: (toolCall) => {
    const answer = state.client.request(client.session.requestPermission, { sessionId, toolCall, options });
    note(answer.then(({ outcome }) => `${toolCall.toolCallId}: ${outcome.optionId ?? outcome.outcome}`));
  },
  askLong: ({ path, lines }) => {
    const added = Array.from({ length: lines }, (_, index) => `\n+line ${index + 1}`).join('');
    const rawInput = { filepath: path, diff: `@@ -0,0 +1,${lines} @@${added}` };
    steps.ask({ toolCallId: 'long', title: path, kind: 'edit', locations: [{ path }], rawInput });
  },
  write: (file) => {
    note(state.client.request(client.fs.writeTextFile, { sessionId, ...file }).then(() => 'written'));
  },
  file: async ({ path, content, link, after = 0 }) => {
    await sleep(after);
    if (link) {
      rmSync(path);
      symlinkSync(link, path);
    } else {
      writeFileSync(path, content);
    }
  },
  list: (list) => (state.list = list),
  status: (status) => (state.status = status),
  question: async (more) => {
    const { apiKey, baseURL } = JSON.parse(process.env.OPENCODE_CONFIG_CONTENT).provider.morvik.options;
    const body = JSON.stringify({ model: model.split('/')[1], stream: true, tools: [], ...more });
    const headers = { authorization: `Bearer ${apiKey}` };
    await fetch(`${baseURL}/chat/completions`, { method: 'POST', headers, body });
  },
  wait: (time) => sleep(time),
  exit: (status) => process.exit(status),
  answers: async (count) => {
    while (state.answers < count) await sleep(5);
  },
};

async function prompt({ params }) {
  if (params.sessionId !== sessionId) throw new Error('The model refuses a rehearsal.');
  const [{ text }] = params.prompt;
  if (!text.startsWith('[')) await say(text);
  else for (const step of JSON.parse(text)) for (const [name, value] of Object.entries(step)) await steps[name](value);
  return { stopReason: 'end_turn' };
}

createServer((request, response) => {
  const { pathname } = new URL(request.url, 'http://localhost');
  const login = `Basic ${btoa(`opencode:${process.env.OPENCODE_SERVER_PASSWORD}`)}`;
  if (request.headers.authorization !== login) return response.writeHead(401).end();
  if (pathname === '/permission') return response.end(JSON.stringify(state.list));
  if (pathname === '/session/status') return response.end(JSON.stringify({ [sessionId]: { type: state.status } }));
  const [, id] = pathname.match(/^\/permission\/(\w+)\/reply$/);
  request.on('data', async (body) => {
    state.list = state.list.filter((entry) => entry.id !== id);
    response.end('true');
    const { reply, message } = JSON.parse(body);
    await note(Promise.resolve(`${id}: ${reply} through the list${message ? `, ${message}` : ''}`));
  });
}).listen(Number(process.argv.at(-1)), process.argv.at(-3));

const connection = agent({ name: 'scripted' })
  .onRequest(methods.agent.initialize, () => ({ protocolVersion: 1, agentCapabilities: {} }))
  .onRequest(methods.agent.session.new, () => ({
    sessionId: state.conversations++ ? 'ses_rehearsal' : sessionId,
    configOptions: [
      { id: 'model', name: 'Model', type: 'select', currentValue: model, options: [{ value: model, name: 'Model' }] },
    ],
  }))
  .onRequest(methods.agent.session.prompt, prompt)
  .connect(ndJsonStream(Writable.toWeb(process.stdout), Readable.toWeb(process.stdin)));
state.client = connection.client;
connection.closed.then(() => process.exit());
