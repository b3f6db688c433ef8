import { actOnPage, browserTool } from '../browser.mjs';

export default {
  example: 'Click a on the page',
  words: /^(?:please,? )?click (.+) on the page[.!]?$/i,
  tool: browserTool,

  work: (selector) => actOnPage({ action: 'click', selector }, 'I clicked it.'),
};
