// Prints each name that a view reads from an object and that nothing declares. Most rows of our lists reach the views as
// `var`, of which qmllint knows nothing: a wrong name is `undefined` there, without a warning.
import { readdirSync, readFileSync } from 'node:fs';

const namesIn = (text, pattern) => [...text.matchAll(pattern)].flatMap((match) => match[1].match(/\w+/g) ?? []);
const filesIn = (folder, ends) =>
  readdirSync(folder, { withFileTypes: true, recursive: true })
    .filter((entry) => ends.test(entry.name) && entry.isFile())
    .map((entry) => `${entry.path}/${entry.name}`);

const declarations = [
  [/\.(h|cpp)$/, 'src', /Q_PROPERTY\(\s*[\w:<>*, ]+?[ *&](\w+)\s+(?:READ|MEMBER)/g],
  [/\.(h|cpp)$/, 'src', /BOOST_DESCRIBE_(?:STRUCT|ENUM)\(([^;{]*?)\)\n/g],
  [/\.(h|cpp)$/, 'src', /Q_INVOKABLE[^;{]*?(\w+)\(/g],
  [/\.h$/, 'src', /^ {4}void (\w+)\([^)]*\);/gm],
  [/\.h$/, 'src', /\benum (?:class )?\w+[^{;]*\{([^}]*)\}/g],
  [/\.qml$/, 'src', /(?:property|alias|function|signal|id:) +(?:[\w<>.]+ +)?(\w+)/g],
  [/\.qmltypes$/, '/usr/lib/x86_64-linux-gnu/qt6/qml', /"(\w+)"/g],
];
const known = new Set(
  'length map filter find join includes slice trim replace split every some match round floor ceil max min hypot from toFixed firstDayOfWeek'.split(
    ' ',
  ),
);
for (const [ends, folder, pattern] of declarations)
  for (const file of filesIn(folder, ends))
    namesIn(readFileSync(file, 'utf8'), pattern).forEach((name) => known.add(name));
for (const file of filesIn('src', /\.qml$/)) {
  const code = readFileSync(file, 'utf8').replace(/\/\/.*|"(\\.|[^"\\])*"/g, '');
  for (const [, name] of code.matchAll(/[\w)\]]\??\.([a-z]\w*)/g))
    if (!known.has(name) && !/^on[A-Z]/.test(name)) console.log(`${file}: ${name}`);
}
