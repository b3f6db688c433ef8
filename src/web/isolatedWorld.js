// Runs in our isolated world of every frame, before the page's own scripts. IsolatedWorld hears what it tells.
// It is the body of a function with the parameter `password`.

// A text that was cut in the middle of an emoji keeps half a surrogate pair, which no UTF-8 can hold. A script that
// answers with JSON text has written that half as an escape.
const halfPair = /\p{Surrogate}/gu;
const escapes = /\\(?:ud[89a-f][0-9a-f]{2}|.)/g;

function isJson(text) {
  try {
    return typeof JSON.parse(text) === 'object';
  } catch {
    return false;
  }
}

function wellFormed(text) {
  if (text.includes('\\ud') && isJson(text))
    return text.replace(escapes, (escape) => (escape.length > 2 ? '' : escape));
  return text.replace(halfPair, '');
}

function tell(message) {
  console.debug(
    password + JSON.stringify(message, (_, value) => (typeof value === 'string' ? wellFormed(value) : value)),
  );
}

globalThis.answerCall = async (call, script) => {
  try {
    tell({ call, value: (await script()) ?? null });
  } catch (error) {
    tell({ call, error: String(error?.message ?? error) });
  }
};

// Each world has its own prototypes, so this is only ever called by a script of ours.
let clickedByUs = null;
const { click } = HTMLElement.prototype;
HTMLElement.prototype.click = function () {
  clickedByUs = this;
  try {
    click.call(this);
  } finally {
    clickedByUs = null;
  }
};

function addressOf(link) {
  if (link instanceof HTMLElement) return link.href;
  // A link of SVG keeps its address as it was written. An anchor completes it and, unlike `new URL`, never throws.
  const anchor = document.createElementNS('http://www.w3.org/1999/xhtml', 'a');
  anchor.href = link.href.baseVal;
  return anchor.href;
}

// In a form, `node.matches` may be its field of that name.
const { matches } = Element.prototype;
const isLink = (node) => node instanceof Element && matches.call(node, ':any-link');

// A page can make a click that is trusted, by clicking a label. So each link needs a key or a button of its own.
let isPressed = false;
function notePress(event) {
  isPressed ||= event.isTrusted;
}

// The engine takes `location.href = …` for a clicked link, and a form with a target for a link with one.
function noteLink(event) {
  const path = event.composedPath();
  if (!(event.isTrusted && isPressed) && path[0] !== clickedByUs) return;
  const link = path.find(isLink);
  if (!link) return;
  isPressed = false;
  tell({ link: addressOf(link), inMainFrame: window === top });
}

function listen() {
  for (const press of ['keydown', 'pointerdown', 'mousedown']) addEventListener(press, notePress, true);
  addEventListener('click', noteLink, true);
  addEventListener('auxclick', noteLink, true);
}
listen();
// A page that writes its document anew removes all listeners, also ours.
new MutationObserver(listen).observe(document, { childList: true });

if (window === top) {
  tell({ document: location.href });
  // The engine asks nobody before it goes to an about: address, and makes one of a private scheme that it refuses.
  navigation.addEventListener('navigate', (event) => {
    const { protocol } = new URL(event.destination.url);
    const isEmptied = protocol === 'about:' || (protocol === 'morviksite:' && protocol !== location.protocol);
    if (isEmptied && !event.destination.sameDocument) event.preventDefault();
  });
}
