import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { Headed, sendJson } from '../http.mjs';
import { sendPage } from './pages.mjs';

const calmLine = {
  brandName: 'Brindlark',
  adText: 'A sponsored line would stand here. This one comes from the local backend.',
  clickUrl: 'https://example.com/',
};

const brands = [
  { brandName: 'Nightowl Hosting', adText: 'A made-up brand, for practice. It hosts nothing.', picture: 'moon' },
  {
    brandName: 'The Amalgamated Peak and Valley Database Company of the Northern Hemisphere',
    adText: 'Made up too, for practice with a name that is much too long.',
    picture: 'peak',
  },
];

const pageAd = { brandName: 'Quillfeather', adText: 'A made-up brand, for practice. This line is a small web page.' };
const clicked = '<p>You have followed a practice ad of the backend on your computer. Nothing is sold here.</p>';

/** What an account is told for each value of SPONSORS. Without the flag it gets a single banner for each turn. */
export function workingBannerFor(sponsors) {
  const flags = { all: true, off: false };
  if (sponsors && !Object.hasOwn(flags, sponsors)) throw new Error(`SPONSORS is “all” or “off”, not “${sponsors}”.`);
  return flags[sponsors];
}

/** Stands in for the providers of sponsored lines. */
export class Sponsors {
  #accounts;
  #answers = 0;

  constructor(accounts) {
    this.#accounts = accounts;
  }

  single() {
    return [{ ...calmLine, placement: 'bottom_page' }];
  }

  /** Every third answer is empty, and leaves the place to the page. */
  rotating(site) {
    const brand = brands[this.#answers++ % (brands.length + 1)];
    const headers = { 'x-morvik-inventory': 'live' };
    if (!brand) return new Headed([], { ...headers, 'x-morvik-fallback': 'mac-chat-working' });
    const { picture, ...texts } = brand;
    const addresses = {
      brandImage: `${site}/ads/${picture}.png`,
      impUrl: `${site}/ads/seen?${randomUUID()}`,
      clickUrl: `${site}/ads/clicked`,
    };
    return new Headed([{ ...texts, ...addresses, placement: 'bottom_page' }], headers);
  }

  /** For the Site, outside the backend's secret. */
  siteRoutes = {
    'POST /api/talvoro/v1/monetize/append': (request, response) => {
      this.#accounts.ofRequest(request);
      sendJson(response, { ...pageAd, clickUrl: `https://127.0.0.1:${request.socket.localPort}/ads/clicked` });
    },
    'GET /ads/seen': (_, response) => response.writeHead(204).end(),
    'GET /ads/clicked': (_, response) => sendPage(response, 'A practice ad', clicked),
    ...Object.fromEntries(brands.map(({ picture }) => [`GET /ads/${picture}.png`, pictureRoute(picture)])),
  };
}

const pictureRoute = (name) => (_, response) =>
  response
    .writeHead(200, { 'content-type': 'image/png' })
    .end(readFileSync(new URL(`brands/${name}.png`, import.meta.url)));
