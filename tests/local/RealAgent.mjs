import { spawn } from 'node:child_process';
import { createServer } from 'node:http';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';

export const agentProgram = fileURLToPath(
  new URL('../../resources/agent/node_modules/opencode-linux-x64/bin/opencode', import.meta.url),
);

/** The coding agent in a folder, with `answer` as its model. Every permission it asks for is granted and noted. */
export class RealAgent {
  granted = [];
  text = '';
  #answers = new Map();
  #count = 0;

  constructor({ folder, scratch, answer }) {
    this.#folder = folder;
    this.#scratch = scratch;
    this.#server = createServer(async (request, response) => {
      const pieces = [];
      for await (const piece of request) pieces.push(piece);
      const reply = await answer(JSON.parse(Buffer.concat(pieces)));
      response.writeHead(reply.status, { 'content-type': reply.type }).end(reply.pieces.join(''));
    });
  }
  #folder;
  #scratch;
  #server;
  #process;

  async start() {
    await new Promise((ready) => this.#server.listen(0, '127.0.0.1', ready));
    const baseURL = `http://127.0.0.1:${this.#server.address().port}/v1`;
    const model = { name: 'Practice', limit: { context: 128000, output: 16000 } };
    const options = { apiKey: 'key', baseURL };
    const config = {
      autoupdate: false,
      enabled_providers: ['morvik'],
      model: 'morvik/practice',
      small_model: 'morvik/practice',
      agent: { title: { disable: true } },
      permission: { '*': 'ask', read: 'allow', glob: 'allow', external_directory: 'deny' },
      provider: { morvik: { npm: '@ai-sdk/openai-compatible', options, models: { practice: model } } },
    };
    const flags = ['AUTOUPDATE', 'MODELS_FETCH', 'LSP_DOWNLOAD', 'DEFAULT_PLUGINS', 'PROJECT_CONFIG', 'CLAUDE_CODE'];
    const env = {
      HOME: this.#scratch,
      PATH: process.env.PATH,
      OPENCODE_CONFIG_CONTENT: JSON.stringify(config),
      ...Object.fromEntries(flags.map((flag) => [`OPENCODE_DISABLE_${flag}`, '1'])),
    };
    this.#process = spawn(agentProgram, ['acp'], { cwd: this.#folder, env, stdio: ['pipe', 'pipe', 'ignore'] });
    createInterface(this.#process.stdout).on('line', (line) => this.#hear(JSON.parse(line)));
    await this.#ask('initialize', { protocolVersion: 1, clientCapabilities: {} });
    this.#session = (await this.#ask('session/new', { cwd: this.#folder, mcpServers: [] })).sessionId;
  }
  #session;

  /** Gives all that the agent said in its turn. */
  async prompt(text) {
    this.text = '';
    await this.#ask('session/prompt', { sessionId: this.#session, prompt: [{ type: 'text', text }] });
    return this.text;
  }

  stop() {
    this.#process?.kill();
    this.#server.close();
    this.#server.closeAllConnections();
  }

  #ask(method, params) {
    const id = ++this.#count;
    this.#write({ id, method, params });
    return new Promise((resolve, reject) => this.#answers.set(id, { resolve, reject }));
  }

  #write(message) {
    this.#process.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`);
  }

  #hear({ id, method, params, result, error }) {
    if (method === 'session/update' && params.update.sessionUpdate === 'agent_message_chunk')
      this.text += params.update.content.text;
    if (method === 'session/request_permission') {
      this.granted.push(params.toolCall.kind);
      this.#write({ id, result: { outcome: { outcome: 'selected', optionId: 'once' } } });
    }
    if (method) return;
    const { resolve, reject } = this.#answers.get(id);
    if (error) reject(new Error(error.message));
    else resolve(result);
  }
}
