// Runs in the page's world of the main frame, before its own scripts. HostBridge hears what it tells.
// It is the body of a function with the parameters `password` and `names`.

// The page may replace it later.
const { debug } = console;
// In one document. Each passes through the main thread, and those of an endless loop would fill the memory.
const mostCalls = 1_000;
const waiting = new Map();
let number = 0;

// JSON would make null of NaN and the infinities.
const finite = (_, value) =>
  typeof value === 'number' ? Math.max(-Number.MAX_VALUE, Math.min(value || 0, Number.MAX_VALUE)) : value;

globalThis.host = {
  settle(answered, { value, error }) {
    const { resolve, reject } = waiting.get(answered);
    waiting.delete(answered);
    if (error) reject(new Error(error));
    else resolve(value);
  },
};

for (const name of names)
  host[name] = (body) =>
    new Promise((resolve, reject) => {
      if (number === mostCalls) throw new Error('Too many calls');
      waiting.set(++number, { resolve, reject });
      debug(password + JSON.stringify({ number, name, body }, finite));
    });
