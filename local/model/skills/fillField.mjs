import { actOnPage, browserTool } from '../browser.mjs';

export default {
  example: 'Fill input with barn owls',
  words: /^(?:please,? )?fill (.+?) with (.+)$/i,
  tool: browserTool,

  work: (selector, text) => actOnPage({ action: 'fill', selector, text }, 'I filled it in.'),
};
