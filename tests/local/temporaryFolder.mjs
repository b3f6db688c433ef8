import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { after } from 'node:test';

/** A folder that is gone after the test. */
export function temporaryFolder() {
  const folder = mkdtempSync(`${tmpdir()}/local-`);
  after(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}
