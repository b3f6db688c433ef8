// What the skills share that use other programs.

import { call } from './steps.mjs';

export const desktop = (input) => call('', 'morvik_desktop', input);

/** Calls `use` with the process id of the running app of that name, and gives what that says. */
export function* withApp(name, use) {
  const listing = yield desktop({ action: 'apps' });
  const apps = Array.from(listing.matchAll(/^(\d+) (.*)$/gm));
  const app = apps.find(([, , title]) => title.toLowerCase() === name.toLowerCase());
  if (app) return yield* use(app[1]);
  return `I found no open app called ${name}.${listing.trim() && ` I was told:\n\n${listing}`}`;
}
