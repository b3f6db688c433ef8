// Prints the copyright file of the package, with the licence of each npm package that it holds:
//   node copyright.mjs INSTALLED BUNDLES
// INSTALLED is the folder of the installed resources, BUNDLES what esbuild says of the scripts that it has bundled. A
// package without a licence ends it with an error; licences/ has those that the makers publish elsewhere.

import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const [installed, bundles] = process.argv.slice(2);
const resources = fileURLToPath(new URL('../resources', import.meta.url));
const read = (...path) => readFileSync(join(...path), 'utf8').trim();

const files = [
  // The package for one machine has some of them once more, as they lie in the working copy.
  ...readdirSync(installed, { recursive: true }).map((file) => file.replace(/^resources\//, '')),
  ...Object.keys(JSON.parse(read(bundles)).inputs).map((file) => `workers/${file}`),
];
const folders = files.map((file) => /^.*node_modules\/(@[^/]+\/)?[^/.@][^/]*/.exec(file)?.[0]).filter(Boolean);

const chapters = [
  'Brindlark\nCopyright 2026 The Brindlark developers',
  'It holds the work of others, under the licences that follow.',
  `Icons: ${read(resources, 'icons/LICENSE')}`,
  ...[...new Set(folders)].sort().map((folder) => {
    const { name, version } = JSON.parse(read(resources, folder, 'package.json'));
    return `${name} ${version}\n\n${licenceOf(name, join(resources, folder))}`;
  }),
];
console.log([...new Set(chapters)].join(`\n\n${'-'.repeat(80)}\n\n`));

function licenceOf(name, folder) {
  const file = readdirSync(folder).find((file) => /^(licen[cs]e|copying)/i.test(file));
  if (file) return read(folder, file);
  const own = fileURLToPath(new URL(`licences/${name}`, import.meta.url));
  if (existsSync(own)) return read(own);
  const readme = join(folder, 'README.md');
  const [, told] = /^#+ licen[cs]e\n(.*)/ims.exec(existsSync(readme) ? read(readme) : '') ?? [];
  if (!told?.includes('Copyright')) throw new Error(`The licence of ${name} is missing. Put it into ${own}`);
  return told.trim();
}
