import { readdirSync, readFileSync } from 'node:fs';
import { dirname, extname, join, normalize } from 'node:path';

/** Folders of src/, lowest layer first. Folders in the same row must not import each other. */
const LAYERS = [
  ['core'],
  ['device'],
  ['theme'],
  ['ui'],
  ['data'],
  ['shell'],
  ['eventkit'],
  [
    ...['feed', 'event', 'create', 'messages', 'people', 'profile', 'discover', 'live', 'reels'],
    ...['organiser', 'sport', 'progress', 'business', 'economy'],
  ],
  ['app'],
];
const ROOT = join(__dirname, '..');
const SRC = join(ROOT, 'src');
const CODE = ['src', 'server', 'scripts', 'e2e', 'supabase'];
const IMPORT = /(?:from|import|import\(|require\(|mock\()\s*'(\.[^']+)'/g;

const levelOf = (folder: string) => LAYERS.findIndex((rooms) => rooms.includes(folder));

test('imports only lower layers, and no other feature', () => {
  const upward = (readdirSync(SRC, { recursive: true }) as string[])
    .filter((file) => /\.tsx?$/.test(file))
    .flatMap((file) => {
      const [folder] = file.split(/[\\/]/);
      if (levelOf(folder) < 0) return [`${file}: no such room`];
      return [...readFileSync(join(SRC, file), 'utf8').matchAll(IMPORT)]
        .map(([, path]) => normalize(join(dirname(file), path)))
        .filter((path) => {
          const [importedFolder] = path.split(/[\\/]/);
          return (
            importedFolder !== '..' && importedFolder !== folder && levelOf(importedFolder) >= levelOf(folder)
          );
        })
        .map((path) => `${file} imports ${path}`);
    });
  expect(upward).toEqual([]);
});

test('has no file names that differ only in case', () => {
  // macOS and Windows ignore case: there './Sponsored' also resolves to sponsored.ts.
  const files = CODE.flatMap((folder) =>
    (readdirSync(join(ROOT, folder), { recursive: true }) as string[])
      .filter((path) => extname(path))
      .map((path) => join(folder, path).replace(/(\.(web|native|ios|android))?\.\w+$/, '')),
  );
  const spellings = new Map(files.map((file) => [file.toLowerCase(), file]));
  expect(files.filter((file) => spellings.get(file.toLowerCase()) !== file)).toEqual([]);
});
