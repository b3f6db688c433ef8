// Stands in for the relay: the model and the tool server that the agent is told of. Prints its port and key as JSON, and
// ends when its standard input closes.
//
// A message in JSON lists what the model does in each of its turns, [[{"tool": "bash", "input": {…}}], …]; then it says
// "Done.", or repeats the last result if that call has "repeated": true. An input that is text is sent as it is.
// Any other message is for the practice model.

import { once } from 'node:events';
import { createServer } from 'node:http';
import { practiceModel } from '../../../local/model/practice.mjs';
import { replyTo } from '../../../local/model/replies.mjs';
import { bodyOf, listener, sendJson, Status } from '../../../local/http.mjs';

const key = 'practice-key';

const server = createServer(
  listener(async (request, response) => {
    if (request.headers.authorization !== `Bearer ${key}`) throw new Status(401);
    if (request.method !== 'POST') throw new Status(405); // The agent asks for a stream of news about the tools.
    const body = JSON.parse(await bodyOf(request));
    if (request.url === '/mcp') return answerTools(body, response);
    const reply = await modelReply(body);
    response.writeHead(reply.status, { 'content-type': reply.type }).end(reply.pieces.join(''));
  }),
);

function modelReply(request) {
  const asked = request.messages.findLastIndex(({ role }) => role === 'user');
  const text = textOf(request.messages[asked]);
  if (!text.startsWith('[[')) return practiceModel(request);
  const turn = request.messages.slice(asked).filter(({ role }) => role === 'assistant').length;
  const turns = JSON.parse(text);
  if (turns[turn]) return replyTo(request, { calls: turns[turn] });
  return replyTo(request, { text: turns.flat().at(-1).repeated ? textOf(request.messages.at(-1)) : 'Done.' });
}

const textOf = ({ content }) =>
  typeof content === 'string' ? content : content.map((part) => part.text ?? '').join('');

function answerTools({ id, method, params }, response) {
  if (id === undefined) return response.writeHead(202).end();
  const echo = { name: 'echo', description: 'Gives back what it is given.', inputSchema: { type: 'object' } };
  const results = {
    initialize: () => ({
      protocolVersion: params.protocolVersion,
      capabilities: { tools: {} },
      serverInfo: { name: 'practice', version: '1' },
    }),
    ping: () => ({}),
    'tools/list': () => ({ tools: [echo] }),
    'tools/call': () => ({ content: [{ type: 'text', text: JSON.stringify(params.arguments) }] }),
  };
  sendJson(response, { jsonrpc: '2.0', id, result: results[method]() });
}

await once(server.listen(0, '127.0.0.2'), 'listening');
console.log(JSON.stringify({ port: server.address().port, key }));
process.stdin.on('end', () => process.exit()).resume();
