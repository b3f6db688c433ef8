// Stands in for the worker that asks the model: says when a question began to arrive, and answers with 10 MB at once.
const event = 'data: {"choices":[{"delta":{"content":"owls hunt at night "}}]}\n\n';
const rest = Buffer.from(JSON.stringify(event.repeat(10_000_000 / event.length)).slice(1) + '}\n');

let begin;
process.stdin.on('data', (bytes) => {
  begin ??= process.hrtime.bigint();
  if (bytes.at(-1) !== 10) return;
  process.stdout.write(`{"status":200,"data":"${begin} ${process.hrtime.bigint()} `);
  process.stdout.write(rest);
  begin = undefined;
});
