import { desktop, withApp } from '../desktop.mjs';

export default {
  example: 'Type "hello" into Text Editor',
  words: /^(?:please,? )?type ["“](.+)["”] into (.+?)[.!]?$/is,
  tool: 'morvik_desktop',

  work: (text, name) =>
    withApp(name, function* (id) {
      return yield desktop({ action: 'type', id, text });
    }),
};
