import { Status } from '../http.mjs';
import { addressOf, sendPage } from './pages.mjs';

const helpPaths = ['/privacy', '/how-it-works', '/verify', '/terms'];
const help = `<p>This is the practice site of the backend on your computer. A released program shows its maker’s page
here.</p>`;

/** The maker's web site. It lies outside the backend's secret, so none of its routes may give a token. */
export class Site {
  #routes = {
    ...Object.fromEntries(
      helpPaths.map((path) => [`GET ${path}`, (_, response) => sendPage(response, 'Brindlark', help)]),
    ),
  };

  constructor(moreRoutes) {
    Object.assign(this.#routes, moreRoutes);
  }

  async serve(request, response) {
    const route = this.#routes[`${request.method} ${addressOf(request).pathname}`];
    if (!route) throw new Status(404);
    await route(request, response);
  }
}
