// What a skill yields, and how it reads what the agent's tools answer.

/** Says `text` and calls one tool. */
export const call = (text, tool, input) => ({ text, calls: [{ tool, input }] });

/** Calls several tools in one message, each `{ tool, input }`. The skill is given a list of results. */
export const callAll = (text, calls) => ({ text, calls });

/** The same step, after so many milliseconds. */
export const later = (pause, step) => ({ ...step, pause });

/** What to say when the agent did not carry a call out at all. Undefined for any other result. */
export function refusalIn(result) {
  if (result.startsWith('The user rejected permission')) return 'You refused that, so I stopped.';
  if (result.startsWith('The user has specified a rule'))
    return "That was refused: the agent's rules keep it inside the project, and away from secrets.";
  if (result.startsWith('The arguments provided to the tool are invalid')) return `That failed: ${result}`;
  return undefined;
}

/** A code block that no backticks in the text can end. */
export function fenced(text, language = '') {
  const longest = Math.max(2, ...(text.match(/`+/g) ?? []).map((run) => run.length));
  const fence = '`'.repeat(longest + 1);
  return `${fence}${language}\n${text}\n${fence}`;
}

/** The names in what `read` says of a folder. Undefined when it failed. */
export const entriesIn = (result) => /<entries>\n(.*?)\n*\(\w/s.exec(result)?.[1].split('\n').filter(Boolean);

/** The lines in what `read` says of a file. Undefined when it failed. */
export const linesIn = (result) =>
  result.includes('<content>') ? Array.from(result.matchAll(/^\d+: (.*)$/gm), ([, line]) => line) : undefined;

export const wasWritten = (result) => result.startsWith('Wrote file successfully');
