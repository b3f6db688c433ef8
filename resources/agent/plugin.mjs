// The agent loads this file, with options from our AgentConfig. A call that fails here costs nothing but itself, and the
// model reads why. To refuse the agent's request for it would also refuse all other calls that wait for permission.

import { isUtf8 } from 'node:buffer';
import { constants } from 'node:fs';
import { access, open, readFile, readlink, realpath, stat, statfs } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join, relative, resolve } from 'node:path';

// Commands that the agent has not asked about yet, by their calls.
const unasked = new Map();

// The calls of the model's last reply, by their sessions.
const calls = new Map();

// By session and path, what the model knows of a file: its last state, and which of its lines it has seen in that state.
// Models like to write a short file anew from memory, which would undo what the user has saved since.
const files = new Map();
// An empty file may be written over, so there is at least one line.
const unseen = (state) => ({ state, lines: 1, seen: new Set(), isSeen: false });
const fileTools = ['edit', 'read', 'write'];

// Each subagent has a worker of the program for its questions, which takes 80 MB.
const mostSubagents = 8;

// What a program says when the sandbox stops it, and what the model can do instead.
const waysOn = [
  [
    /\.git\b.{0,999}: Read-only file system/,
    'Commands can only read .git. Use brindlark-ship to initialize, commit or push when the user asks for it, and git ' +
      'show HEAD:FILE >FILE to restore a file.',
  ],
  [
    /EAI_AGAIN|Could not resolve host|Temporary failure in name resolution|No matching distribution/i,
    'Commands reach only this computer, so trying again is of no use. Go on with what is installed, or tell the user ' +
      'what to run in a terminal.',
  ],
  [
    /unix \S+: connect: permission denied|socket "\S+" failed: Permission denied|socket '\S+' \(13\)|connect EACCES \//,
    'Commands can’t use local sockets such as those of Docker and databases, whoever the user is. Use 127.0.0.1 with a ' +
      'port, or tell the user what to run in a terminal.',
  ],
  [
    /Could not create local repository at/,
    'The packages that Maven keeps in the user’s home are out of reach, and so is the internet. Tell the user what to run ' +
      'in a terminal, or that it works with "Full access" for this chat.',
  ],
];

const brokenCall =
  'This call was no whole JSON, so nothing was done. If it was long, there was no room for its end: change a file part by ' +
  'part with edit, and write only the first part of a new one. ';

export default async ({ directory }, { asks, places, secrets, temporary, unreadable }) => {
  // Not the work tree, which the project's own settings for git can set to any folder.
  const reachable = [directory, ...(places ?? ['/'])];

  const prepareSubagent = (args, begun) => {
    if (begun.filter((call) => call.tool === 'task').length > mostSubagents)
      throw new Error(`Only ${mostSubagents} subagents can work at once. Start this one when they are done.`);
    if (args.subagent_type !== 'explore') throw new Error(`There is no subagent ${args.subagent_type}, only explore.`);
    // The agent adds the content of each file that the task names like "@/etc/hosts", wherever it lies. Not in quotes.
    if (places) args.prompt = `${args.prompt}`.replace(/(?<![\w`])@[^\s`]+/g, '`$&`');
  };

  // The file or folder that the call is about.
  const placeOf = async (tool, args) => {
    const asked = `${{ bash: args.workdir, glob: args.path, grep: args.path }[tool] ?? args.filePath ?? ''}`;
    // The agent would make a folder of that name in the project.
    if (/^(~|\$HOME)(\/|$)/.test(asked))
      throw new Error(
        `${asked} is no full path: only commands know ${asked.split('/')[0]}. The project is ${directory}.`,
      );
    const target = resolve(directory, asked);
    // A rule of the agent would refuse these as well, but then the model reads all rules and not what is wrong.
    if (tool !== 'bash' && !reachable.some((place) => isInside(target, place)))
      throw new Error(
        `${target} is out of reach for this tool. The project is ${directory}, and commands can read the system's folders.`,
      );
    const wanted = relative(directory, target);
    if (tool === 'read' && unreadable?.some((pattern) => fits(wanted, pattern)))
      throw new Error(`${wanted} may hold secrets, so you can't read it. Go on without it.`);
    const entry = await stat(target).catch(() => undefined);
    if (entry && !entry.isFile() && !entry.isDirectory())
      throw new Error(`${wanted} is no file but a pipe or device, and this tool would wait for ever.`);
    return { asked, target, isFile: entry?.isFile(), state: entry && stateOf(entry) };
  };

  // Gives the place without links, and its name for the model.
  const placeToChange = async ({ asked, target }) => {
    const path = await withoutLinks(target);
    const project = await realpath(directory);
    // A link in the project can lead anywhere, and what the agent keeps for itself lies in a place that it may change.
    const own = tmpdir();
    const holders = [project, own, ...(places ?? [])].filter((place) => isInside(path, place));
    const innermost = holders.sort((one, other) => other.length - one.length)[0];
    if (places && (!innermost || innermost === own))
      throw new Error(`${asked} leads to ${path}, which is out of reach. The project is ${directory}.`);
    const name = isInside(path, project) ? relative(project, path) : path;
    if (secrets && new RegExp(secrets.names, 'i').test(name) && !(asks && (await isUserAsked())))
      throw new Error(name + secrets.refusal);
    return { path, name };
  };

  const checkChange = async (tool, args, place, known) => {
    const { path, name } = await placeToChange(place);
    // The agent writes such a file anew with a mark in place of every umlaut.
    const content = place.isFile ? await readFile(path) : Buffer.alloc(0);
    if (!isUtf8(content) || content.includes(0))
      throw new Error(
        `${name} is not UTF-8, and this tool would damage its text. Change it with a command that keeps its encoding.`,
      );
    const folder = await existing(path);
    await access(folder, constants.W_OK);
    // The agent empties a file before it writes it anew, and what then finds no room is lost.
    const size = tool === 'write' ? byteLength(args.content) : content.length + byteLength(args.newString);
    const disk = await statfs(folder);
    if (disk.blocks > 0 && disk.bavail * disk.bsize < size)
      throw new Error(`The disk is full, so ${name} was left as it is.`);
    if (tool === 'edit' && content.length > 0) checkOldText(args, name, `${content}`, known);
    if (tool === 'write' && content.length > 0 && !known.isSeen)
      throw new Error(
        `You have not seen all of ${name} as it is now. Look at all its lines with the read tool first, and keep what the ` +
          'user has changed. Or change only a part of it with edit.',
      );
    // The agent shows the model no carriage returns, and would take them from every line. A script can't run with them.
    if (tool === 'write' && /^(?!#!)[^\n]*\r\n/.test(`${content}`))
      args.content = args.content?.replace(/\r?\n/g, '\r\n');
    if (tool === 'write' && `${content}`.split('\n').some((line) => isCutOff(line, `${args.content}`)))
      throw new Error(`You have not seen all of ${name}, and this would cut off a long line. Change it with edit.`);
  };

  const knownFile = async (sessionID, path) => {
    const key = `${sessionID} ${await withoutLinks(resolve(directory, path))}`;
    if (!files.has(key)) files.set(key, unseen());
    return files.get(key);
  };

  // From a call that has ended.
  const learn = async (tool, sessionID, path, { display }) => {
    const known = await knownFile(sessionID, path);
    if (tool === 'read') {
      const { lineStart = 1, lineEnd = 0, totalLines = 0 } = display ?? {};
      for (let line = lineStart; line <= lineEnd; ++line) known.seen.add(line);
      // Where an answer had no room for more, the agent has counted the lines only up to there.
      known.lines = Math.max(known.lines, totalLines);
      return;
    }
    // An edit moves the lines below it.
    const isSeen = known.isSeen || tool === 'write';
    Object.assign(known, unseen(await stateOnDisk(resolve(directory, path))), { isSeen });
  };

  return {
    'chat.params': async ({ sessionID }) => {
      calls.set(sessionID, []);
      // What a reply reads, the model knows only in its next one. It can go on to change that file from memory.
      for (const known of files.values()) known.isSeen ||= known.seen.size >= known.lines;
    },

    'tool.execute.before': async ({ tool, sessionID, callID }, { args }) => {
      // The model chooses the ids. The question about one command would count for another.
      const begun = calls.get(sessionID) ?? [];
      if (asks && begun.some((call) => call.callID === callID))
        throw new Error('Another call of this reply has the same id.');
      begun.push({ callID, tool });
      if (tool === 'task') prepareSubagent(args, begun);
      if (tool === 'bash' && asks) unasked.set(callID, args.command);
      // The agent knows no cwd: it would tell the user of that folder, and run the command in the project.
      if (tool === 'bash' && args.cwd) args.workdir ||= args.cwd;
      // Without a reason the model makes the same call again and again. The text of a long one would fill the chat.
      if (tool === 'invalid')
        args.error = args.error?.replace(/JSON parsing failed: (Text: .{2000,}(?=Error message: ))?/s, brokenCall);
      const place = await placeOf(tool, args);
      if (!fileTools.includes(tool)) return;
      const known = await knownFile(sessionID, place.target);
      if (known.state !== place.state) Object.assign(known, unseen(place.state));
      if (tool !== 'read') await checkChange(tool, args, place, known);
    },

    event: async ({ event: { type, properties } }) => {
      // The model forgets what it has read when its chat is summed up.
      if (type === 'session.compacted') files.clear();
      const callID = properties?.tool?.callID;
      if (type === 'permission.asked' && unasked.get(callID) === properties.metadata.command) unasked.delete(callID);
    },

    // The agent asks only about the programs that it finds in a command. Without one bash can still change files, and
    // run programs that stand in a number: x='a[$(ls)]'; [[ x -eq 0 ]]
    'shell.env': async ({ callID }) => {
      if (unasked.delete(callID))
        throw new Error('The user can’t be asked about a command without a program. Write "true; " before it.');
    },

    'tool.execute.after': async ({ tool, sessionID, args }, result) => {
      if (fileTools.includes(tool)) await learn(tool, sessionID, args.filePath, result.metadata);
      if (!places || tool !== 'bash') return;
      const { output } = result;
      for (const [failure, way] of waysOn) if (failure.test(output)) result.output += `\n${way}`;
    },

    // The description of bash recommends a folder that no command can see, and ways to commit that fail here.
    'tool.definition': async (_, tool) => {
      if (temporary) tool.description = tool.description.replaceAll(join(tmpdir(), 'opencode'), temporary);
      tool.description = tool.description.replace(/\n# Git and GitHub\n(- .*\n?)*/, '');
    },
  };
};

// AgentProcess::setAsking() makes this file when the user has changed the mode since.
const isUserAsked = () =>
  stat(join(process.env.XDG_CONFIG_HOME, 'unasked')).then(
    () => false,
    () => true,
  );

const isInside = (path, folder) => !/^\.\.(\/|$)/.test(relative(folder, path));

const stateOf = ({ ino, size, ctimeMs }) => `${ino} ${size} ${ctimeMs}`;

// The agent writes in place and leaves the rest to the system, so a power cut would mix the old text with the new one.
const stateOnDisk = async (path) => {
  // A new file that can hold secrets is closed to us by now.
  const file = await open(path).catch(() => undefined);
  try {
    await file?.datasync();
    return file && stateOf(await file.stat());
  } finally {
    await file?.close();
  }
};

const byteLength = (text) => Buffer.byteLength(text ?? '');
const blankLineFirst = /^[^\S\n]+\n/;
const withoutReturns = (text) => `${text ?? ''}`.replaceAll('\r\n', '\n');

// Where the old text is missing or stands more than once, the agent replaces what only resembles it, such as a block that
// the user has changed since. So it gets the text as it is in the file.
const checkOldText = (args, name, content, { isSeen }) => {
  const old = withoutReturns(args.oldString);
  const places = placesOf(old, content);
  const [found] = places;
  if (!found && content.split('\n').some((line) => isCutOff(line, old)))
    throw new Error(`You have not seen all of ${name}, and this would cut off a long line. Replace only what changes.`);
  // With replaceAll it can even find blanks between all letters, and where the text begins with a line of blanks, it can
  // take whatever follows an empty line for the rest.
  if (!found && (!isSeen || args.replaceAll || blankLineFirst.test(old)))
    throw new Error(
      `${name} does not hold this oldString as it is now, to the last space. Look at that part with the read tool, and ` +
        'keep what the user has changed.',
    );
  if (!found) return;
  const text = withoutReturns(found);
  const isAsExpected = found === text.replaceAll('\n', content.includes('\r\n') ? '\r\n' : '\n');
  // The agent searches for just this text. It can overlap itself, like "0, 0" in "0, 0, 0", and at the end of a file without
  // a last line break it can also be the start of another line.
  const isOnce = places.length === 1 && content.indexOf(found) === content.lastIndexOf(found);
  const isSame = isAsExpected && (places.length > 1 || text === old) && places.every((place) => place === found);
  if (!isOnce && !(isSame && args.replaceAll)) {
    const advice = isSame ? 'or set replaceAll' : 'as not all have the same blanks or line ends';
    throw new Error(`${name} holds this oldString more than once. Add lines around it, ${advice}.`);
  }
  if (text !== old) {
    args.oldString = text;
    // Two blanks at the end of a line are a line break in Markdown, so lines that stay keep theirs, empty ones too. What
    // follows the last line end is no line.
    const [lines, kept] = [old, text].map((part) => part.split('\n'));
    args.newString = args.newString?.replace(/.+|(?<=^|\n)(?=\n)/g, (line) => {
      const index = lines.indexOf(line);
      delete lines[index];
      return kept[index] ?? line;
    });
  }
  if (!isAsExpected && args.newString !== undefined) takeWholeLines(args, name, content, found);
  // With replaceAll the agent puts the rest of the file in place of $', and one $ in place of two. The model reads its call
  // again as it is here, so any other $ stays.
  if (args.replaceAll) args.newString = args.newString?.replace(/\$(?=[$&`'])/g, '$$$$');
};

// Once one line of a file ends in a carriage return, the agent looks for such lines only. It finds others by the words of
// whole lines, and leaves the end of the last one where it is.
const takeWholeLines = (args, name, content, found) => {
  const place = content.indexOf(found);
  const rest = content.slice(place + found.length);
  // The last lines of a file go with the one before them.
  const before = content.slice(content.lastIndexOf('\n', place - (rest ? 1 : 2)) + 1, place);
  const [after] = rest.match(found.endsWith('\n') ? /^\s*.*/ : /^.*/);
  for (const text of ['oldString', 'newString']) args[text] = withoutReturns(before + args[text] + after);
  if (args.oldString.endsWith('\n')) args.newString = args.newString.replace(/\n$/, '');
  const wordsOf = (text) => Array.from(text.split('\n'), (line) => line.trim()).join('\n');
  const [words, wanted] = [content, args.oldString.replace(/\n$/, '')].map(wordsOf);
  if (words.indexOf(wanted) !== words.lastIndexOf(wanted))
    throw new Error(`${name} holds the words of this oldString more than once. Add lines around it.`);
};

// Models leave out the blanks at the ends of lines, also when they have just read them, and write a plain space for one
// that keeps words together, as French has before "!".
const placesOf = (old, content) => {
  const [first, ...others] = old
    .split('\n')
    .map((line, index, { length }) =>
      (index < length - 1 && (index > 0 || line.trim()) ? line.trimEnd() : line)
        .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
        .replace(/[ \u00a0\u202f]/g, '[ \\u00a0\\u202f]'),
    );
  // An empty line at the beginning goes with its blanks, but the end of another line leaves them there.
  let start = first || '(?:^|(?=\\r?\\n))';
  // Blanks there are the end of a line that the model wants to change, or an empty line that it has indented.
  if (blankLineFirst.test(old)) start = old.trim() ? `(?:(?<![^\\n])|${first}$)` : `${first}$`;
  const end = '[^\\S\\n]*(?:\\n|(?<!\\n)(?![^]))';
  // Where lines repeat, the next place can begin within this one.
  const pattern = others.length > 0 ? `${start}${end}(?=(${others.join(end)}))` : start;
  return Array.from(content.matchAll(new RegExp(pattern, 'gm')), ([line, rest = '']) => line + rest);
};

// The agent shows a model only so much of a line, and the model can take that for the whole.
const shownOfLine = 2000;
const isCutOff = (line, text) =>
  line.length > shownOfLine &&
  text.includes(line.slice(shownOfLine - 100, shownOfLine)) &&
  !text.includes(line.slice(shownOfLine - 100, shownOfLine + 100));

// The innermost part of a path that is there.
const existing = (path) =>
  stat(path).then(
    () => path,
    () => existing(dirname(path)),
  );

// A star stands for any text, as in the agent's rules.
const fits = (path, pattern) =>
  new RegExp(`^${pattern.replaceAll('.', '\\.').replaceAll('*', '.*')}$`, 'is').test(path);

// Also of a file that is still to be made, if need be where a link leads.
async function withoutLinks(path, mostLinks = 40) {
  const found = await realpath(path).catch(() => undefined);
  if (found || mostLinks === 0) return found ?? path;
  const missing = join(await withoutLinks(dirname(path), mostLinks), basename(path));
  const target = await readlink(missing).catch(() => undefined);
  return target === undefined
    ? missing
    : withoutLinks(target.startsWith('/') ? target : `${dirname(missing)}/${target}`, mostLinks - 1);
}
