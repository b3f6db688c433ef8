// A message may hold 15 MB, and its numbers more digits than JavaScript keeps. So the few members that matter are found
// and replaced in the text itself, and the rest stays as the program wrote it.

const [quote, backslash, comma, colon] = Buffer.from('"\\,:');
const [openObject, closeObject, openArray, closeArray] = Buffer.from('{}[]');
const isBlank = (byte) => byte === 0x20 || (byte >= 0x09 && byte <= 0x0d);

/** The members of a JSON object by their names, each with the bytes of its value. */
export function membersOf(json) {
  const members = new Map();
  let at = afterBlanks(json, json.indexOf(openObject) + 1);
  while (json[at] === quote) {
    const nameEnd = endOfText(json, at);
    const from = afterBlanks(json, json.indexOf(colon, nameEnd) + 1);
    const to = endOfValue(json, from);
    members.set(JSON.parse(json.subarray(at, nameEnd)), json.subarray(from, to));
    at = afterBlanks(json, to);
    if (json[at] === comma) at = afterBlanks(json, at + 1);
  }
  return members;
}

export function objectOf(members) {
  const pieces = [];
  for (const [name, value] of members)
    pieces.push(Buffer.from(`${pieces.length ? ',' : '{'}${JSON.stringify(name)}:`), value);
  return Buffer.concat([...pieces, Buffer.from(pieces.length ? '}' : '{}')]);
}

function afterBlanks(json, at) {
  while (isBlank(json[at])) at++;
  return at;
}

function endOfText(json, at) {
  for (at++; at < json.length && json[at] !== quote; at++) if (json[at] === backslash) at++;
  return at + 1;
}

function endOfValue(json, at) {
  let depth = 0;
  for (; at < json.length; at++) {
    const byte = json[at];
    if (byte === quote) at = endOfText(json, at) - 1;
    else if (byte === openObject || byte === openArray) depth++;
    else if (depth === 0 && (byte === comma || byte === closeObject || byte === closeArray)) break;
    else if (byte === closeObject || byte === closeArray) depth--;
  }
  return at;
}
