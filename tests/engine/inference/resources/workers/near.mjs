// Does what the body of each request asks for.
let rest = '';
process.stdin.setEncoding('utf8').on('data', (part) => {
  rest += part;
  if (!part.endsWith('\n')) return;
  const { body, ...about } = JSON.parse(rest);
  rest = '';
  const { answer, echo, letters, say = [], exit } = body;
  if (answer) say.push(`${JSON.stringify(answer)}\n`);
  if (echo)
    say.push(
      `${JSON.stringify({ status: 200, data: JSON.stringify({ ...about, pid: process.pid, env: process.env }) })}\n`,
    );
  if (letters) say.push('{"status":200,"data":"', letters, '"}\n');
  // A number stands for as many letters.
  for (const piece of say) process.stdout.write(typeof piece === 'number' ? Buffer.alloc(piece, 'x') : piece);
  if (exit) process.exit();
});
process.stdin.on('end', () => process.exit());
