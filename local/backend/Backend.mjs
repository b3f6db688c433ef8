import { timingSafeEqual } from 'node:crypto';
import { createServer } from 'node:https';
import { bodyOf, listen, listener, sendJson, Status } from '../http.mjs';
import { releaseOf } from './prompts.mjs';
import { Searches } from './Searches.mjs';

// Where the real backend asks a provider, this one takes its word for it. No real credential looks like this.
const practiceCredential = 'practice';

const banner = {
  brandName: 'Brindlark',
  adText: 'A sponsored line would stand here. This one comes from the local backend.',
  clickUrl: 'https://example.com/',
};

/** The local backend: accounts, usage, prompt releases, web search and banners. */
export class Backend {
  #accounts;
  #faults;
  #searches;
  #prompts;
  #secret;
  #server;

  constructor({ accounts, faults, keys, prompts }) {
    this.#accounts = accounts;
    this.#faults = faults;
    this.#secret = keys.secret;
    this.#searches = new Searches(keys.search);
    this.#prompts = () => releaseOf(prompts, keys.prompts);
    this.#server = createServer(
      keys.server,
      listener((request, response) => this.#serve(request, response)),
    );
  }

  async start(port) {
    this.port = await listen(this.#server, port);
  }

  stop() {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  get address() {
    return `https://127.0.0.1:${this.port}/${this.#secret}`;
  }

  #routes = {
    'POST /signup': () => this.#accounts.open(),
    'POST /login': (_, { identity_token }) => this.#signIn('apple', identity_token),
    'POST /login/google': (_, { code }) => this.#signIn('google', code),
    'POST /account': (account) => this.#accounts.describe(account()),
    'POST /logout': (account) => this.#accounts.close(account()) ?? {},
    'POST /usage/settle': (account, receipt) => this.#accounts.settle(account(), receipt) ?? {},
    'GET /prompts/v1': (account) => account() && this.#prompts(),
    'POST /search': (account, sealed) => account() && this.#searches.answer(sealed),
    'POST /ads/delivery': (account) => account() && {},
    'POST /mac/banner': (account) => account() && [{ ...banner, placement: 'bottom_page' }],
    'POST /ad': (account) => account() && [{ ...banner, placement: 'bottom_page' }],
  };

  async #serve(request, response) {
    const path = this.#pathBelowSecret(request);
    const body = await bodyOf(request);
    this.#failOnPurpose(path);
    const route = this.#routes[`${request.method} ${path}`];
    if (!route) throw new Status(404);

    const answer = route(() => this.#accounts.ofRequest(request), contentOf(request, body));
    if (Buffer.isBuffer(answer)) return response.writeHead(200).end(answer);
    sendJson(response, answer, { 'x-morvik-inventory': 'live' });
  }

  #pathBelowSecret({ url }) {
    const secret = Buffer.from(`/${this.#secret}`);
    const given = Buffer.from(url).subarray(0, secret.length);
    if (given.length !== secret.length || !timingSafeEqual(given, secret)) throw new Status(404);
    return url.slice(secret.length);
  }

  #signIn(provider, credential) {
    if (credential !== practiceCredential) throw new Status(401);
    return this.#accounts.open(provider);
  }

  #failOnPurpose(path) {
    const [status, retry] = this.#faults.of('backend') ?? [];
    if (status) throw new Status(Number(status), { retry });
    const [address] = this.#faults.of('redirect') ?? [];
    if (address) throw Object.assign(new Status(307), { headers: { location: address + path } });
  }
}

function contentOf(request, body) {
  if (request.headers['content-type'] !== 'application/json') return body;
  try {
    return JSON.parse(body.length ? body : '{}');
  } catch {
    throw new Status(400);
  }
}
