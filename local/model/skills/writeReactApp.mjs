import { reactAppAbout } from '../reactApp.mjs';
import { call, callAll, entriesIn, fenced, wasWritten } from '../steps.mjs';

export default {
  example: 'Make a React app about owls',
  words:
    /^(?:please,? )?(?:make|write|build|create) (?:me )?a (?:small )?React app (?:about|on|for) ([^.,!?\n]+)(?:, please)?[.!]?$/i,
  tool: 'bash',

  *work(subject) {
    const listing = yield call("I'll see what is here already.", 'read', { filePath: '.' });
    const entries = entriesIn(listing);
    if (!entries) return `I could not read the folder: ${listing.trim()}`;
    const taken = ['package.json', 'index.html', 'src/'].find((name) => entries.includes(name));
    if (taken) return `This project has \`${taken}\` already, so I left it as it is. Ask me in an empty one.`;

    const files = Object.entries(reactAppAbout(subject));
    const writes = files.map(([filePath, content]) => ({ tool: 'write', input: { filePath, content } }));
    const failure = (yield callAll('', writes)).find((result) => !wasWritten(result));
    if (failure) return `Writing the sources failed: ${failure.trim()}`;

    const build = yield call('', 'bash', { command: 'brindlark-preview', description: 'Build the preview' });
    if (!build.includes('Built dist/index.html.')) return `The build failed:\n\n${fenced(build.trim().slice(0, 2000))}`;
    return `I wrote a React app about ${subject} and built its preview. It begins in \`src/main.tsx\`.`;
  },
};
