/*
 * Builds the web app, compresses each script that is not an initial one and returns the largest as
 * rows of name and size.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { buildLocalWeb } from '../app-build';

const MAX_LISTED_FILES = 12;
/**
 * Matches the start of a name, so `index-ab12.js` is left out.
 */
const INITIAL_FILES = /^(index|opening|__expo)/;

/** Returns the compressed sizes of the lazily loaded files, largest first. */
export async function measureLazyFiles(): Promise<[string, string][]> {
  // A name is cut at its first hyphen: `profile-ab12.js` becomes `profile`.
  const folder = join(await buildLocalWeb(), '_expo/static/js/web');
  return readdirSync(folder)
    .filter((name) => name.endsWith('.js') && !INITIAL_FILES.test(name))
    .map((name) => ({ name, size: gzipSync(readFileSync(join(folder, name))).length }))
    .sort((a, b) => b.size - a.size)
    .slice(0, MAX_LISTED_FILES)
    .map(({ name, size }) => [
      name.replace(/^(__common|shared).*/, 'shared by a few').split('-')[0],
      `${Math.round(size / 1000)} KB`,
    ]);
}
