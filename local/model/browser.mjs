// Steps of the skills that use the page beside the chat.

import { call, fenced, later } from './steps.mjs';

export const browserTool = 'morvik_browser';

// The tool never waits for a page. It refuses at once and without a card, so it is asked again, ever more slowly.
const pauses = [400, 1000, 2000, 4000, 8000, 16_000];
const isLoading = (result) => result.includes('wait for navigation to finish');

/** Reads the page once it has loaded, and gives what to say of it. */
export function* readPage() {
  let result;
  for (const pause of pauses) {
    result = yield later(pause, call('', browserTool, { action: 'read' }));
    if (!isLoading(result)) break;
  }
  if (!result.startsWith('{')) return `I could not read the page: ${result}`;
  const { text, controls } = JSON.parse(result);
  return `The page has ${controls.length} controls, and reads:\n\n${fenced(text.trim().slice(0, 600))}`;
}

/** Carries out one action, and gives what to say of it and of the page afterwards. */
export function* actOnPage(input, done) {
  const result = yield call('', browserTool, input);
  return result.startsWith('Action dispatched') ? `${done} ${yield* readPage()}` : `That did not work: ${result}`;
}
