import { createServer } from 'node:http';
import { bodyOf, listen, listener, sendJson, Status } from '../http.mjs';
import { Graphics } from './Graphics.mjs';
import { Machine } from './Machine.mjs';
import { Processor } from './Processor.mjs';
import { sealingFor } from './sealedMessages.mjs';

// Sealed texts take twice their bytes.
const longestRequest = 64_000_000;

/** The local model service, together with the makers of its hardware who vouch for it. */
export class ModelService {
  #processor = new Processor();
  #graphics = new Graphics();
  #gateway = new Machine(this.#processor);
  #machine = new Machine(this.#processor);
  #signatures = new Map();
  #accounts;
  #answer;
  #faults;
  // A slow computer checks the evidence for longer than node's 5 s, and would then ask on a connection that is closed.
  #server = createServer(
    { keepAliveTimeout: 60_000 },
    listener((request, response) => this.#serve(request, response)),
  );

  /** `answer` takes a request for the model and a signal to stop, and gives `{ status, retry, type, pieces }`. */
  constructor({ accounts, answer, faults }) {
    this.#accounts = accounts;
    this.#answer = answer;
    this.#faults = faults;
  }

  async start(port) {
    this.port = await listen(this.#server, port);
    this.#graphics.address = `${this.#address}/nvidia`;
  }

  stop() {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  get #address() {
    return `http://127.0.0.1:${this.port}`;
  }

  /** What a worker must know to check this service. `root` is the certificate that all evidence goes back to. */
  get settings() {
    return {
      service: `${this.#address}/near`,
      makers: {
        intel: { address: `${this.#address}/intel`, root: this.#processor.root.toString('base64') },
        nvidia: { address: this.#graphics.address },
      },
      systems: [Machine.system],
    };
  }

  async #serve(request, response) {
    const url = new URL(request.url, this.#address);
    const [, part, path] = url.pathname.match(/^\/(\w+)(\/.*)$/) ?? [];
    if (part === 'intel') return this.#vouchForProcessor(path, response);
    if (part === 'nvidia') return sendJson(response, await this.#graphics.answer(path, request, this.#faults));
    if (part !== 'near') throw new Status(404);

    const account = this.#accounts.ofRequest(request);
    if (path === '/attestation/report') return sendJson(response, this.#evidence(url.searchParams.get('nonce')));
    if (path === '/chat/completions') return this.#reply(request, response, account);
    const signature = this.#signatures.get(decodeURIComponent(path.replace('/signature/', '')));
    if (!signature) throw new Status(404);
    sendJson(response, signature);
  }

  #vouchForProcessor(path, response) {
    if (this.#faults.is('collateral')) throw new Status(503);
    const state = this.#faults.is('platform') ? 'ConfigurationNeeded' : 'UpToDate';
    const published = this.#processor.collateral(state)[path];
    if (!published) throw new Status(404);
    const [header, chain] = published.chain ?? [];
    response.writeHead(200, header && { [header]: encodeURIComponent(chain) }).end(published.body);
  }

  #evidence(nonce) {
    return {
      gateway_attestation: this.#gateway.evidence(nonce, this.#faults),
      model_attestations: [this.#machine.evidence(nonce, this.#faults)],
    };
  }

  async #reply(request, response, account) {
    const body = await bodyOf(request, longestRequest);
    const [status, retry] = this.#faults.of('status') ?? [];
    if (status) throw new Status(Number(status), { retry });
    if (this.#faults.is('silent')) return;

    const { asked, seal } = this.#open(body, request.headers);
    this.#accounts.expectReceipt(account, request.headers['x-morvik-meter']);
    const reply = Buffer.concat(await this.#send(asked, seal, response));
    this.#signatures.set(
      idOf(reply),
      this.#machine.signature({ model: asked.model, request: body, reply }, this.#faults),
    );
    response.end();
  }

  /** Gives what is `asked`, and `seal` for the answer. A request that others could read on its way is refused. */
  #open(body, headers) {
    try {
      return {
        asked: this.#machine.opened(JSON.parse(body)),
        seal: sealingFor(headers['x-client-pub-key'], this.#faults),
      };
    } catch {
      throw new Status(400, { text: 'The request is not sealed for this machine.' });
    }
  }

  /** Passes the model's answer on, sealed, and gives the pieces that were sent. */
  async #send(asked, seal, response) {
    const sent = [];
    const send = (piece) => {
      sent.push(Buffer.from(piece));
      response.write(piece);
    };
    // A caller gives up after five minutes of silence, and a small machine may read a long conversation for longer.
    const patience = setInterval(() => {
      const type = asked.stream ? 'text/event-stream' : 'application/json';
      if (!response.headersSent) response.writeHead(200, { 'content-type': type });
      send(asked.stream ? ': the model is still reading\n\n' : ' ');
    }, 60_000);
    const stopped = new AbortController();
    response.on('close', () => {
      clearInterval(patience);
      stopped.abort();
    });

    const answer = await this.#answer(asked, stopped.signal);
    if (answer.status !== 200) throw new Status(answer.status, answer);
    if (!response.headersSent) response.writeHead(200, { 'content-type': answer.type });
    for await (const piece of answer.pieces) send(seal(piece));
    clearInterval(patience);
    return sent;
  }
}

/** A streamed reply names itself in each of its events. */
function idOf(reply) {
  const text = reply.toString();
  return JSON.parse(/^data: ?(\{[^\n]*)/m.exec(text)?.[1] ?? text).id;
}
