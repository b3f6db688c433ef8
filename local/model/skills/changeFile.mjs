import { call, linesIn } from '../steps.mjs';

export default {
  example: 'Change "Owls" to "Night owls" in index.html',
  words:
    /^(?:please,? )?(?:change|replace) ["“'`](.+?)["”'`] (?:to|with|by|into) ["“'`](.*?)["”'`] in `?([\w./-]+\w)`?\.?$/i,
  tool: 'edit',

  *work(from, to, filePath) {
    const content = yield call(`I'll read ${filePath} first.`, 'read', { filePath });
    const lines = linesIn(content);
    if (!lines) return `I could not read \`${filePath}\`: ${content.trim()}`;
    if (!lines.join('\n').includes(from)) return `I didn't find “${from}” in \`${filePath}\`, so I changed nothing.`;
    const result = yield call('', 'edit', { filePath, oldString: from, newString: to, replaceAll: true });
    if (!result.startsWith('Edit applied')) return `The change failed: ${result.trim()}`;
    return `In \`${filePath}\` “${from}” is now “${to}”.`;
  },
};
