import { readFileSync, renameSync, writeFileSync } from 'node:fs';

/** Whatever happens on the way, the file holds either the old text or the new one. */
export function replaceFile(file, text) {
  writeFileSync(`${file}.new`, text, { mode: 0o600 });
  renameSync(`${file}.new`, file);
}

/** What a JSON file holds. Undefined when there is none, or only a part of it. */
export function readJson(file) {
  try {
    return JSON.parse(readFileSync(file));
  } catch {
    return undefined;
  }
}
