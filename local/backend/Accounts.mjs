import { createHash, randomUUID } from 'node:crypto';
import { readJson, replaceFile } from '../files.mjs';
import { Status } from '../http.mjs';

const hour = 3600;
const largest = 2_000_000;

// Counted and shown, but nobody is turned away: the model here belongs to whoever runs it. A day's work doesn't come
// near these, though each question sends the whole conversation anew.
const allowances = [
  { window_hours: 5, limit: 100_000_000 },
  { window_hours: 168, limit: 1_000_000_000 },
];

/** The accounts with what they have used, kept in one file. Of each token it holds only the hash. */
export class Accounts {
  #file;
  #accounts;
  #expected = new Map();
  #workingBanner;

  constructor(file, workingBanner) {
    this.#workingBanner = workingBanner;
    this.#file = file;
    this.#accounts = readJson(file) ?? {};
  }

  /** A new account with its token. `provider` is "apple" or "google"; a guest has none. */
  open(provider) {
    const token = randomUUID();
    const account = { plan: provider ? 'free' : 'guest', ...(provider && { [provider]: true }), spent: [] };
    this.#accounts[sumOf(token)] = account;
    this.#save();
    return { token, ...this.describe(account) };
  }

  ofRequest(request) {
    const [, token] = /^Bearer (.+)$/.exec(request.headers.authorization) ?? [];
    const account = token && this.#accounts[sumOf(token)];
    if (!account) throw new Status(401);
    return account;
  }

  describe({ spent, ...account }) {
    const now = Date.now() / 1000;
    const windows = allowances.map(({ window_hours, limit }) => {
      const within = spent.filter(({ at }) => at > now - window_hours * hour);
      const used = within.reduce((sum, { tokens }) => sum + tokens, 0);
      return { window_hours, used, limit, reset_at: Math.ceil((within[0]?.at ?? now) + window_hours * hour) };
    });
    const { window_hours, ...first } = windows[0];
    return { ...account, working_banner: this.#workingBanner, usage: { metered: true, ...first, windows } };
  }

  close(account) {
    for (const [sum, known] of Object.entries(this.#accounts)) if (known === account) delete this.#accounts[sum];
    this.#save();
  }

  /** `meter` names a message that this account has just sent to the model. */
  expectReceipt(account, meter) {
    if (meter) this.#expected.set(meter, account);
  }

  /** Counts the tokens of a message, once. */
  settle(account, { id, input, output, cached }) {
    const isCount = (number, from, to) => Number.isInteger(number) && number >= from && number <= to;
    if (!isCount(input, 1, largest) || !isCount(output, 0, largest) || !isCount(cached, 0, input))
      throw new Status(400);
    if (this.#expected.get(id) !== account) throw new Status(409);
    this.#expected.delete(id);

    const oldest = Date.now() / 1000 - Math.max(...allowances.map(({ window_hours }) => window_hours)) * hour;
    account.spent = account.spent.filter(({ at }) => at > oldest);
    account.spent.push({ at: Math.floor(Date.now() / 1000), tokens: input + output });
    this.#save();
  }

  #save() {
    replaceFile(this.#file, JSON.stringify(this.#accounts, undefined, 2));
  }
}

const sumOf = (token) => createHash('sha256').update(token).digest('base64url');
