import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Metro modules end with their id and those of their dependencies. `paths` contains the files of lazy
 * dependencies.
 */
const MODULE_PATTERN = /^__d\([\s\S]*?\},(\d+),([[{].*[\]}])\);?$/gm;
const PATHS_START = '"paths":{';
/**
 * Matches a lazy import, which refers to its dependency by index. A third argument follows if errors are
 * caught.
 */
const DYNAMIC_IMPORT = /\w+\[(\d+)\],\w+\.paths[,)]/g;
const FOLDER = '/_expo/static/js/web';
const HASHED_FILE = /[\w-]+-[\da-f]{32,}\.js/g;
const HASH = /-[\da-f]{32,}\.js$/;
/** Chunks that need more shared code than this load the shared file instead of a copy. */
const MAX_COPIED_CHARACTERS = 300_000;
/** Code that the same screens need becomes a file of its own from this many screens and bytes on. */
const MIN_USERS = 3;
const MIN_SHARED = 8_000;

/**
 * Small chunks that the feed loads right after its first card, and then for members. Each group becomes one
 * file; a single file would delay the strips.
 */
export const CHUNK_GROUPS = [
  [
    'AfterStart',
    'NewSafetyAlert',
    'SafetyAlertTopLine',
    'TonightAlert',
    'HiddenByAgeNotice',
    'explainLocation',
    'FirstNudge',
    'TrendingStrip',
  ],
  [
    'StoriesStrip',
    'CrewNowStrip',
    'CrewPlansStrip',
    'SuggestedFollows',
    'BirthdaysToday',
    'CheckInNudge',
    'BirthdaySuggestions',
  ],
];

/** These are needed soon after the start, or at the first tap: one request each, with all that they need. */
const WHOLE = [...CHUNK_GROUPS.flat(), 'eventPage', 'SheetFrame'];

interface Module {
  id: string;
  text: string;
  uses: string[];
}

function modulesOf(script: string): Module[] {
  return [...script.matchAll(MODULE_PATTERN)].map(([text, id, used]) => {
    const { paths = {}, ...uses } = JSON.parse(used);
    const ids = Object.values(uses).map(String);
    return { id, text, uses: ids.filter((id) => !(id in paths)) };
  });
}

const md5 = (text: string) => createHash('md5').update(text).digest('hex');
const joinCode = (modules: Iterable<Module>) => [...modules].map(({ text }) => text).join('\n');

/** For each file the modules that are there before it: every file whose code fetches it has them. */
function loadedBefore(app: string, files: Map<string, string>, needs: Map<string, Set<Module>>) {
  const fetchers = new Map([...needs.keys()].map((name) => [name, new Set<string>()]));
  for (const from of [app, ...needs.keys()]) {
    const fetched = `${files.get(from)}${joinCode(needs.get(from) ?? [])}`.match(HASHED_FILE) ?? [];
    for (const name of fetched) if (name !== from) fetchers.get(name)?.add(from);
  }
  const all = new Set([...needs.values()].flatMap((modules) => [...modules]));
  const before = new Map([...needs.keys()].map((name) => [name, all]));
  // Starts with everything and takes out what isn't there, until nothing changes: files may fetch each other.
  for (let isDone = false; !isDone; ) {
    isDone = true;
    for (const [name, modules] of before) {
      const has = (from: string, module: Module) =>
        needs.get(from)?.has(module) || before.get(from)?.has(module);
      const from = [...fetchers.get(name)!];
      const rest = [...modules].filter((module) => from.length && from.every((one) => has(one, module)));
      if (rest.length === modules.size) continue;
      before.set(name, new Set(rest));
      isDone = false;
    }
  }
  return before;
}

/**
 * The bundler puts all code that two later screens use into one file, for which each of them would wait. Here every later
 * file gets a copy of what it needs, except
 * - what is there before it,
 * - what the same three or more files need,
 * - what is large and seldom needed.
 *
 * The last two are in files of their own. The path of a file that needs some of them ends with their places in `shared`
 * (`src/app/loadSharedChunk.web.ts`). Also answers the files' new names.
 */
export function splitSharedChunk(folder: string, app: string, shared: string) {
  const files = new Map(
    readdirSync(folder)
      .filter((name) => HASH.test(name))
      .map((name) => [name, readFileSync(join(folder, name), 'utf8')]),
  );
  const all = files.get(shared)!;
  const codes = new Map(modulesOf(all).map(({ id, text }) => [id, text]));
  if (!codes.size) throw new Error(`No modules in ${shared}: the bundler writes them in another way.`);

  // Lazy modules that another screen imports directly have no chunk of their own yet.
  const parts = new Map<string, string>();
  const withPath = (text: string, id: string) => {
    const name = `part-${md5(codes.get(id)!)}.js`;
    parts.set(name, id);
    const at = text.lastIndexOf(PATHS_START) + PATHS_START.length;
    return `${text.slice(0, at)}"${id}":"${FOLDER}/${name}"${text[at] === '}' ? '' : ','}${text.slice(at)}`;
  };
  for (const [name, script] of files) {
    const complete = script.replace(MODULE_PATTERN, (text, _, used) => {
      const { paths = {}, ...uses } = JSON.parse(used);
      const fetched = [...text.matchAll(DYNAMIC_IMPORT)].map(([, at]) => String(uses[at]));
      return [...new Set(fetched)].filter((id) => !(id in paths) && codes.has(id)).reduce(withPath, text);
    });
    files.set(name, complete);
  }
  const moduleById = new Map(modulesOf(files.get(shared)!).map((module) => [module.id, module]));
  for (const [name, id] of parts) files.set(name, moduleById.get(id)!.text);

  /** Returns all shared modules that these modules depend on, directly or indirectly. */
  const neededBy = (modules: Module[], dependencies = new Set<Module>()) => {
    for (const module of modules.flatMap(({ uses }) => uses).map((id) => moduleById.get(id))) {
      if (module && !dependencies.has(module)) neededBy([module], dependencies.add(module));
    }
    return dependencies;
  };

  const later = [...files.keys()].filter((name) => name !== app && name !== shared);
  const needs = new Map(later.map((name) => [name, neededBy(modulesOf(files.get(name)!))]));
  const isLarge = (name: string) => joinCode(needs.get(name)!).length > MAX_COPIED_CHARACTERS;
  const copied = new Set(later.filter((name) => !isLarge(name)).flatMap((name) => [...needs.get(name)!]));
  // The bundler's code doesn't fetch a file whose module is there: in a shared one it would be without its own needs.
  const fetched = new Set([...parts.values()].map((id) => moduleById.get(id)!));
  for (const module of fetched) copied.add(module);
  const sharedFiles = [{ name: shared, users: later.filter(isLarge) }];
  files.set(shared, joinCode([...moduleById.values()].filter((module) => !copied.has(module))));

  const isWhole = (name: string) => WHOLE.some((whole) => name.startsWith(`${whole}-`));
  const before = loadedBefore(app, files, needs);
  const copies = new Map(
    later.map((name) => {
      const own = [...needs.get(name)!].filter((module) => copied.has(module));
      return [name, isWhole(name) ? own : own.filter((module) => !before.get(name)!.has(module))];
    }),
  );
  const byUsers = new Map<string, Module[]>();
  for (const module of copied) {
    const users = later.filter((name) => !isWhole(name) && copies.get(name)!.includes(module));
    if (users.length < MIN_USERS || fetched.has(module)) continue;
    byUsers.set(users.join(), [...(byUsers.get(users.join()) ?? []), module]);
  }
  for (const [names, modules] of byUsers) {
    const text = joinCode(modules);
    if (text.length < MIN_SHARED) continue;
    const [name, users] = [`shared-${md5(text)}.js`, names.split(',')];
    files.set(name, text);
    sharedFiles.push({ name, users });
    for (const user of users) {
      const rest = copies.get(user)!.filter((module) => !modules.includes(module));
      copies.set(user, rest);
    }
  }
  for (const [name, modules] of copies) files.set(name, `${files.get(name)}\n${joinCode(modules)}`);

  // Lazy modules that are part of a group load with the first such group.
  const groupOf = new Map<string, string>();
  for (const names of CHUNK_GROUPS) {
    const members = names.map((name) => later.find((file) => file.startsWith(`${name}-`)));
    if (members.includes(undefined)) throw new Error(`No file for one of ${names.join(', ')}`);
    const modules = new Map(
      members.flatMap((name) => modulesOf(files.get(name!)!)).map((module) => [module.id, module]),
    );
    const inGroup = [...parts.keys()].filter((name) => modules.has(parts.get(name)!) && !groupOf.has(name));
    const [first, ...otherNames] = [...(members as string[]), ...inGroup];
    files.set(first, joinCode(modules.values()));
    for (const name of otherNames) {
      groupOf.set(name, first);
      files.delete(name);
    }
  }

  // A browser keeps what it has once fetched under a name. What a file contains depends on all others, so all names change
  // together. With the same hash in each, the app's own script, which names them, is 1 KB smaller.
  const version = md5([...files.values()].join()).slice(0, 8);
  const newNames = new Map<string, string>();
  for (const name of [app, ...files.keys()]) {
    if (newNames.has(name)) continue;
    const stem = name.replace(HASH, '');
    const same = [...newNames.keys()].filter((other) => other.replace(HASH, '') === stem).length;
    newNames.set(name, `${stem}${same || ''}-${version}.js`);
  }
  const renamed = (text: string) =>
    text.replace(
      HASHED_FILE,
      (dependencies) => newNames.get(groupOf.get(dependencies) ?? dependencies) ?? dependencies,
    );
  const withShared = (text: string) =>
    text.replace(HASHED_FILE, (dependencies) => {
      const places = sharedFiles.flatMap(({ users }, index) => (users.includes(dependencies) ? [index] : []));
      return places.length && !groupOf.has(dependencies) ? `${dependencies}#${places}` : dependencies;
    });
  for (const name of groupOf.keys()) rmSync(join(folder, name), { force: true });
  for (const [name, text] of files) {
    rmSync(join(folder, name), { force: true });
    writeFileSync(join(folder, renamed(name)), renamed(withShared(text)));
  }
  return { renamed, shared: sharedFiles.map(({ name }) => `${FOLDER}/${renamed(name)}`) };
}
