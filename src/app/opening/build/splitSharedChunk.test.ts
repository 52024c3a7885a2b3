/*
 * Writes small made-up Metro chunks into a temporary folder, runs `splitSharedChunk` on them and
 * reads the result back from disk. `splitFiles` returns a lookup that follows a chunk's path as a
 * fetching module would, listing the module ids in its own file and in the shared files its path
 * names. Each test compares these ids with the expected split.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CHUNK_GROUPS, splitSharedChunk } from './splitSharedChunk';

const APP = 'index';
const COMMON = '__common';
/**
 * The splitter only picks up names ending in at least 32 hex digits: `Crew` becomes
 * `Crew-43726577` plus 24 zeros.
 */
const fileName = (name: string) =>
  `${name}-${Buffer.from(name).toString('hex').padEnd(32, '0').slice(0, 32)}.js`;
const address = (name: string) => `/_expo/static/js/web/${fileName(name)}`;

interface Code {
  uses?: number[];
  /** Lazy modules, by the names of their chunks. */
  fetches?: Record<number, string>;
}

/** Returns a module in Metro's output format. */
const toMetroModule = (id: number, { uses = [], fetches = {} }: Code) => {
  const ids = [...uses, ...Object.keys(fetches).map(Number)];
  const paths = Object.fromEntries(
    Object.entries(fetches).map(([moduleId, name]) => [moduleId, address(name)]),
  );
  // Spreading the array turns indexes into keys, as in `{"0":11,"paths":{…}}`.
  const dependencies = Object.keys(paths).length ? { ...ids, paths } : ids;
  // The 9000 spaces lift a single module above the 8,000 characters that a shared chunk needs.
  return `__d(function(){"${' '.repeat(9000)}"},${id},${JSON.stringify(dependencies)});`;
};

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'share-out-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** Writes these files, splits the shared chunk, and returns the modules that each path loads. */
function splitFiles(files: Record<string, Record<number, Code>>) {
  // The splitter throws if a grouped chunk has no file, so each gets one module, with ids from
  // 1000 to avoid clashes.
  const starting = CHUNK_GROUPS.flat().map((name, index) => [name, { [1000 + index]: {} }] as const);
  for (const [name, modules] of [...Object.entries(files), ...starting]) {
    const text = Object.entries(modules).map(([id, code]) => toMetroModule(Number(id), code));
    writeFileSync(join(folder, fileName(name)), text.join('\n'));
  }
  const { shared } = splitSharedChunk(folder, fileName(APP), fileName(COMMON));
  const read = (path: string) => readFileSync(join(folder, path.split('/').at(-1)!), 'utf8');
  const idsIn = (text: string) => [...text.matchAll(/^__d\(.*\},(\d+),/gm)].map(([, id]) => Number(id));
  const all = readdirSync(folder).map((name) => read(name));
  return (name: string) => {
    // A path such as `Crew-….js#1` means that `shared[1]` is needed too. A chunk that nothing
    // fetches has no path, and the lookup throws.
    const path = all.join().match(RegExp(`"(${name}-[^"]*)"`))![1];
    const [chunkPath, sharedIndexes] = path.split('#');
    return {
      own: idsIn(read(chunkPath)).sort(),
      shared: (sharedIndexes?.split(',') ?? []).flatMap((at) => idsIn(read(shared[Number(at)]))).sort(),
    };
  };
}

it('gives two screens a copy each, and three a shared file', () => {
  const codeOf = splitFiles({
    [APP]: { 1: { fetches: { 11: 'Crew', 12: 'Club', 13: 'Chat' } } },
    Crew: { 11: { uses: [21, 22] } },
    Club: { 12: { uses: [21, 22] } },
    Chat: { 13: { uses: [21] } },
    [COMMON]: { 21: { uses: [23] }, 22: {}, 23: {} },
  });
  // Module 22 has two users and is copied; 21 has three and takes its dependency 23 along.
  expect(codeOf('Crew')).toEqual({ own: [11, 22], shared: [21, 23] });
  expect(codeOf('Club')).toEqual({ own: [12, 22], shared: [21, 23] });
  expect(codeOf('Chat')).toEqual({ own: [13], shared: [21, 23] });
});

it('leaves out only what every way to a file has loaded', () => {
  const codeOf = splitFiles({
    [APP]: { 1: { fetches: { 11: 'Crew', 12: 'Club' } } },
    Crew: { 11: { uses: [21, 22], fetches: { 13: 'Member', 14: 'Badge' } } },
    Club: { 12: { uses: [22], fetches: { 14: 'Badge' } } },
    Member: { 13: { uses: [21] } },
    Badge: { 14: { uses: [21, 22] } },
    [COMMON]: { 21: {}, 22: {} },
  });
  expect(codeOf('Member')).toEqual({ own: [13], shared: [] });
  // Club fetches Badge without having 21, so Badge needs its own copy, while both fetchers already
  // have 22.
  expect(codeOf('Badge')).toEqual({ own: [14, 21], shared: [] });
});
