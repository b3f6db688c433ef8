import { call, entriesIn, linesIn } from '../steps.mjs';

export default {
  example: 'Look at this project',
  words:
    /^(?:please,? )?(?:look at|explain|describe|summari[sz]e|what is in) (?:this|the|my) (?:project|folder|repository)[.!?]?$/i,
  tool: 'read',

  *work() {
    const listing = yield call("I'll look at the files.", 'read', { filePath: '.' });
    const files = entriesIn(listing);
    if (!files) return `I could not read the folder: ${listing.trim()}`;
    if (!files.length) return 'The folder is empty. Try: “Make a small page about owls”.';
    const list = files.slice(0, 20).map((file) => `- \`${file}\``);
    const seen = `These files lie at the top:\n\n${list.join('\n')}`;

    const readme = files.find((file) => /^readme/i.test(file));
    if (!readme) return seen;
    const title = linesIn(yield call('', 'read', { filePath: readme }))?.find((line) => /\w/.test(line));
    return title ? `${seen}\n\n\`${readme}\` begins with “${title.replace(/^#+\s*/, '')}”.` : seen;
  },
};
