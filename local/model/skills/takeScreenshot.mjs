import { desktop, withApp } from '../desktop.mjs';

export default {
  example: 'Take a screenshot of Calculator',
  words: /^(?:please,? )?take a screenshot of (.+?)[.!]?$/i,
  tool: 'morvik_desktop',

  work: (name) =>
    withApp(name, function* (id) {
      const result = yield desktop({ action: 'screenshot', id });
      const place = /\{\{(-?\d+), (-?\d+)\}, \{(\d+), (\d+)\}\}/.exec(result);
      if (!place) return result;
      const [, x, y, width, height] = place;
      return `I got a picture of ${name}, which I can't look at. Its window is ${width} × ${height} and lies at ${x}, ${y}.`;
    }),
};
