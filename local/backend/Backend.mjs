import { timingSafeEqual } from 'node:crypto';
import { createServer } from 'node:https';
import { bodyOf, Headed, listen, listener, sendJson, Status } from '../http.mjs';
import { addressOf } from './pages.mjs';
import { releaseOf } from './prompts.mjs';
import { Providers } from './Providers.mjs';
import { Searches } from './Searches.mjs';
import { Site } from './Site.mjs';
import { Sponsors } from './Sponsors.mjs';

/** The local backend: accounts, usage, prompt releases, web search and banners. Its server is the site too. */
export class Backend {
  #accounts;
  #faults;
  #searches;
  #prompts;
  #providers;
  #secret;
  #server;
  #site;
  #sponsors;
  #witness;

  constructor({ accounts, faults, keys, prompts, providers, witness }) {
    this.#accounts = accounts;
    this.#faults = faults;
    this.#providers = providers;
    this.#secret = keys.secret;
    this.#searches = new Searches(keys.search);
    this.#sponsors = new Sponsors(accounts);
    this.#site = new Site(this.#sponsors.siteRoutes);
    this.#witness = witness;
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
    return `${this.site}/${this.#secret}`;
  }

  get site() {
    return `https://127.0.0.1:${this.port}`;
  }

  #routes = {
    'POST /signup': () => this.#accounts.open(),
    'POST /login': (_, body) => this.#signIn('apple', body.identity_token, body),
    'GET /login/google': () => ({ client_id: Providers.client }),
    'POST /login/google': (_, body) => this.#signIn('google', body.code, body),
    'POST /account': (account) => this.#accounts.describe(account()),
    'POST /logout': (account) => this.#accounts.close(account()) ?? {},
    'POST /usage/settle': (account, receipt) => this.#accounts.settle(account(), receipt) ?? {},
    'GET /prompts/v1': (account) => account() && this.#prompts(),
    'POST /search': (account, sealed) => account() && this.#searches.answer(sealed),
    'POST /ads/delivery': (account) => account() && {},
    'POST /mac/banner': (account) => account() && this.#sponsors.rotating(this.site),
    'POST /ad': (account) => account() && this.#sponsors.single(),
  };

  async #serve(request, response) {
    if (addressOf(request).pathname === Providers.applePath) return this.#providers.serveApple(request, response);
    const path = this.#pathBelowSecret(request);
    const body = await bodyOf(request);
    const told = this.#witness?.hear(path ?? request.url, request.headers, body);
    if (told) return response.writeHead(told.status, told.headers).end(told.body);
    if (path === undefined) return this.#site.serve(request, response);
    this.#failOnPurpose(path);
    const route = this.#routes[`${request.method} ${path}`];
    if (!route) throw new Status(404);

    const answer = route(() => this.#accounts.ofRequest(request), contentOf(request, body));
    if (Buffer.isBuffer(answer)) return response.writeHead(200).end(answer);
    if (answer instanceof Headed) return sendJson(response, answer.value, answer.headers);
    sendJson(response, answer);
  }

  #pathBelowSecret({ url }) {
    const secret = Buffer.from(`/${this.#secret}`);
    const given = Buffer.from(url).subarray(0, secret.length);
    return given.length === secret.length && timingSafeEqual(given, secret) ? url.slice(secret.length) : undefined;
  }

  #signIn(provider, credential, proof) {
    this.#providers.redeem(provider, credential, proof);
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
