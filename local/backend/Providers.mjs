import { createHash, randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import { bodyOf, listen, listener, Status } from '../http.mjs';
import { addressOf, sendPage } from './pages.mjs';

// For tests, which have no use for the pages. No real credential looks like this.
const practiceCredential = 'practice';
const lifetime = 10 * 60_000;

const digest = (text, encoding) => createHash('sha256').update(String(text)).digest(encoding);

/** Stands in for Apple and Google. Their pages ask for nothing, and give a credential that is good once. */
export class Providers {
  static client = 'brindlark-local';
  static applePath = '/auth/authorize';
  static googlePath = '/o/oauth2/v2/auth';

  /** For each credential, what must come with it. */
  #expected = new Map();
  // Plain HTTP, because the user's browser doesn't know our certificate.
  #google = createServer(listener((request, response) => this.#serveGoogle(request, response)));

  async start(port) {
    this.googlePort = await listen(this.#google, port);
  }

  stop() {
    this.#google.close();
    this.#google.closeAllConnections();
  }

  async serveApple(request, response) {
    const query = addressOf(request).searchParams;
    const back = query.get('redirect_uri');
    if (back !== 'https://127.0.0.1') throw new Status(400);
    await this.#ask('Apple', request, response, `${back}#`, () => ({
      id_token: this.#issue({ provider: 'apple', nonce: query.get('nonce') }),
    }));
  }

  async #serveGoogle(request, response) {
    const { pathname, searchParams: query } = addressOf(request);
    if (pathname !== Providers.googlePath) throw new Status(404);
    const [back, port] = /^http:\/\/127\.0\.0\.1:(\d+)\/$/.exec(query.get('redirect_uri')) ?? [];
    if (!back || query.get('code_challenge_method') !== 'S256') throw new Status(400);
    const challenge = query.get('code_challenge');
    await this.#ask('Google', request, response, `${back}?`, () => ({
      code: this.#issue({ provider: 'google', nonce: query.get('nonce'), challenge, port: Number(port) }),
    }));
  }

  /** Throws status 401 unless the credential was given for just these values. Either way it is used up. */
  redeem(provider, credential, { nonce, verifier, port }) {
    if (credential === practiceCredential) return;
    const expected = this.#expected.get(credential);
    this.#expected.delete(credential);
    const given = { provider, nonce: digest(nonce, 'hex'), challenge: digest(verifier, 'base64url'), port };
    if (!expected || Object.entries(expected).some(([name, value]) => given[name] !== value)) throw new Status(401);
  }

  /** Shows the page, whose form comes back to the same address, and then redirects to `back` with the answer. */
  async #ask(name, request, response, back, grant) {
    const query = addressOf(request).searchParams;
    if (query.get('client_id') !== Providers.client) throw new Status(400);
    if (request.method !== 'POST') return sendPage(response, `Sign in with ${name}`, question(name));
    const continues = String(await bodyOf(request, 100)) === 'choice=continue';
    const answer = { state: query.get('state'), ...(continues ? grant() : { error: 'access_denied' }) };
    response.writeHead(303, { location: back + new URLSearchParams(answer) }).end();
  }

  #issue(expected) {
    const credential = randomUUID();
    this.#expected.set(credential, expected);
    setTimeout(() => this.#expected.delete(credential), lifetime).unref();
    return credential;
  }
}

const question = (name) => `
<p>This is a practice page of the backend on your computer, not ${name}’s. It asks for no password, and opens a new
practice account.</p>
<form method="post">
  <button name="choice" value="continue" autofocus>Continue</button>
  <button name="choice" value="cancel">Cancel</button>
</form>`;
