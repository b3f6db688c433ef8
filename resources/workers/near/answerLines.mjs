const lineFeed = 0x0a;

/** Answers each line of the standard input with what `answer` gives for it, as one line of JSON, until that input ends. */
export function answerLines(answer) {
  let begun = [];
  let work = Promise.resolve();

  // Not with node's own reader of lines: some versions also end a line at U+2028, which may stand in a message.
  process.stdin.on('data', (piece) => {
    for (let end; (end = piece.indexOf(lineFeed)) >= 0; piece = piece.subarray(end + 1)) {
      const line = Buffer.concat([...begun, piece.subarray(0, end)]);
      begun = [];
      work = work.then(() => answer(line)).then((said) => process.stdout.write(`${JSON.stringify(said)}\n`));
    }
    begun.push(piece);
  });
  // Also while a message is under way: nobody is left to read its reply.
  process.stdin.on('end', () => process.exit());
}
