/*
 * Supplies the JavaScript that reads or operates a web page for the model, and a test of whether
 * that script handles a given action. The script runs from top to bottom: it compares the address,
 * answers a read at once, and otherwise finds one target, refuses it if it is hidden, disabled or
 * sensitive, and only then acts on it. Each run ends in a returned string or a thrown Error. The
 * action names are the one thing that both functions share, so a new action has to be added to the
 * list and to the script.
 */
#include "engine/tools/PageActions.h"

#include <QStringList>

using namespace Qt::StringLiterals;

// The comparison is exact and case-sensitive. Browser actions that concern the tab and not the
// page's content, such as open or screenshot, give false.
bool PageActions::includes(const QString &action)
{
    // The script answers read before it looks for a target; the other nine names are cases of its
    // switch.
    static const QStringList actions{u"read"_s, u"inspect"_s, u"click"_s, u"doubleClick"_s, u"hover"_s, u"drag"_s,
        u"fill"_s, u"select"_s, u"key"_s, u"scroll"_s};
    return actions.contains(action);
}

// A selector takes precedence over a point, and a point over the focused element; x is compared
// with null, so that 0 still counts as a coordinate. The paths that a read reports can come back
// as selectors: pathOf climbs until it meets an id, so the second li of a list with the id menu
// becomes #menu>li:nth-child(2).
QString PageActions::script()
{
    // The js delimiter lets the script contain quotes, backslashes and a parenthesis before a
    // quote. In a read, push returns the new length, so the loop stops at the hundredth visible
    // control, and hidden ones don't use up the limit. A drag passes one DataTransfer through all
    // its events, so that the drop handler can read what the dragstart handler stored.
    return uR"js(
if (location.href !== expected) throw new Error('Page changed');

const isVisible = (element) =>
  element?.getClientRects().length > 0 && getComputedStyle(element).visibility !== 'hidden';

// Not `element.id` nor `children`, which in a form can be its fields of these names.
function pathOf(element) {
  const id = element.getAttribute('id');
  if (id) return `#${CSS.escape(id)}`;
  const siblings = [...element.parentNode.childNodes].filter((node) => node.localName);
  const step = `${CSS.escape(element.localName)}:nth-child(${siblings.indexOf(element) + 1})`;
  return element.parentElement ? `${pathOf(element.parentElement)}>${step}` : step;
}

// Half an emoji at the cut would stand in the JSON as an escape that means nothing.
const textOf = (element, length) => (element?.innerText ?? '').slice(0, length).replace(/[\ud800-\udbff]$/, '');

function recordOf(element) {
  const { x, y, width, height } = element.getBoundingClientRect();
  const names = [element.getAttribute('aria-label'), element.getAttribute('placeholder'), textOf(element, 100)];
  return [pathOf(element), element.tagName, ...names, Math.round(x + width / 2), Math.round(y + height / 2)];
}

if (a.action === 'read') {
  const controls = [];
  for (const element of document.querySelectorAll('button,a,input,textarea,select,[role],[contenteditable]')) {
    if (isVisible(element) && controls.push(recordOf(element)) === 100) break;
  }
  return JSON.stringify({ width: innerWidth, height: innerHeight, text: textOf(document.body, 12000), controls });
}

function findTarget() {
  if (a.selector) return document.querySelector(a.selector);
  if (a.x != null) return document.elementFromPoint(a.x, a.y);
  return document.activeElement ?? document.body;
}

const sensitive =
  'input[type=password],input[type=file],input[type=hidden],' +
  '[autocomplete*=password],[autocomplete=one-time-code],[autocomplete^=cc-]';
const target = findTarget();
if (!isVisible(target) || target.disabled === true) throw new Error('No visible target');
if (target.matches(sensitive)) throw new Error('Requires manual input');

function dispatch(Kind, types, options = {}, receiver = target) {
  for (const type of types) receiver.dispatchEvent(new Kind(type, { bubbles: true, ...options }));
}

// An element of an SVG picture has no click().
const click = () => (target.click ? target.click() : dispatch(MouseEvent, ['click'], { cancelable: true }));

function drag() {
  const destination = a.destination ? document.querySelector(a.destination) : null;
  if (!isVisible(destination)) throw new Error('No drop target');
  const options = { cancelable: true, dataTransfer: new DataTransfer() };
  dispatch(DragEvent, ['dragstart'], options);
  dispatch(DragEvent, ['dragenter', 'dragover', 'drop'], options, destination);
  dispatch(DragEvent, ['dragend'], options);
}

function fill() {
  if (typeof a.text !== 'string') throw new Error('Missing text');
  target.focus();
  if (target.isContentEditable) {
    target.textContent = a.text;
  } else if (target.matches('input,textarea,select') && !target.readOnly) {
    // React replaces the element's own setter, and ignores an event for a value that has passed through it.
    Object.getOwnPropertyDescriptor(Object.getPrototypeOf(target), 'value').set.call(target, a.text);
  } else {
    throw new Error('Expected editable control');
  }
  dispatch(Event, ['input', 'change']);
}

switch (a.action) {
  case 'inspect': {
    const { font, backgroundColor: background, display, color } = getComputedStyle(target);
    const bounds = target.getBoundingClientRect();
    return JSON.stringify({ element: recordOf(target), bounds, font, background, display, color });
  }
  case 'scroll':
    (a.selector ? target : window).scrollBy(a.dx || 0, a.dy || 0);
    break;
  case 'click':
    target.focus();
    click();
    break;
  case 'doubleClick':
    target.focus();
    click();
    click();
    dispatch(MouseEvent, ['dblclick'], { detail: 2 });
    break;
  case 'drag':
    drag();
    break;
  case 'hover':
    dispatch(MouseEvent, ['mouseover', 'mouseenter', 'mousemove']);
    break;
  case 'key':
    target.focus();
    dispatch(KeyboardEvent, ['keydown', 'keyup'], { key: a.text });
    break;
  case 'fill':
  case 'select':
    fill();
    break;
  default:
    throw new Error('Unsupported browser action');
}
return 'Action dispatched. Read again to verify.';
)js"_s;
}
