// Stands in for the worker that asks the model: says when a question began to arrive, and answers with 10 MB at once. In
// between it does to the question and to a reply of 10 000 pieces what the real one does, with sealing and without.
import { openingWith, sealedRequest } from '../../../resources/workers/near/sealedMessages.mjs';
import { newKey, sealFor } from '../../../resources/workers/near/sealing.mjs';

const event = 'data: {"choices":[{"delta":{"content":"owls hunt at night "}}]}\n\n';
const end = 'data: {"choices":[{"delta":{},"finish_reason":"stop"}]}\n\n';
const rest = Buffer.from(JSON.stringify(event.repeat(10_000_000 / event.length) + end).slice(1) + '}\n');

const machine = newKey();
const pieceWith = (content) => JSON.stringify({ choices: [{ delta: { content } }] });
const plain = Array.from({ length: 10_000 }, () => pieceWith('owls'));
const sealed = plain.map(() => pieceWith(sealFor(machine.address)('owls')));

function timeOf(work) {
  const start = process.hrtime.bigint();
  work();
  return process.hrtime.bigint() - start;
}

let begin;
let pieces = [];
process.stdin.on('data', (bytes) => {
  begin ??= process.hrtime.bigint();
  pieces.push(bytes);
  if (bytes.at(-1) !== 10) return;
  const line = Buffer.concat(pieces);
  const times = [
    timeOf(() => Buffer.from(JSON.stringify(JSON.parse(line).body))),
    timeOf(() => Buffer.from(JSON.stringify(sealedRequest(JSON.parse(line).body, machine.address)))),
    timeOf(() => JSON.stringify(plain.map((piece) => JSON.parse(piece)))),
    timeOf(() => JSON.stringify(sealed.map((piece) => JSON.parse(piece)).map(openingWith(machine.key)))),
  ];
  process.stdout.write(`{"status":200,"data":"${begin} ${process.hrtime.bigint()} ${times.join(' ')} `);
  process.stdout.write(rest);
  begin = undefined;
  pieces = [];
});
