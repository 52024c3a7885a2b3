import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Matches a Metro module. It ends with its id and the ids of its dependencies; `paths` contains the files of
 * lazy ones.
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
/** Minimum number of chunks that must need the same code before it becomes a shared chunk. */
const MIN_SHARING_CHUNKS = 3;
/** Smaller pieces of common code are copied into each chunk instead. */
const MIN_SHARED_CHARACTERS = 8_000;

/**
 * Small chunks that the feed loads right after its first card; the second group only for members. Each group
 * becomes one file, because a single file for both would delay the strips.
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
    'BirthdaysStrip',
    'CheckInNudge',
    'BirthdaySuggestions',
  ],
];

/** Chunks that are needed soon after the start or at the first tap. Each includes all its dependencies, to save requests. */
const SELF_CONTAINED_CHUNKS = [...CHUNK_GROUPS.flat(), 'eventPage', 'SheetFrame'];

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

/**
 * Writes the dependencies of modules with lazy imports as an array too, and their files without the folder,
 * which `loadSharedChunk.web.ts` adds. Saves 1.5 KB of the initial bundle.
 */
const shortenDependencies = (script: string) =>
  script.replace(MODULE_PATTERN, (text, _, used) => {
    const { paths, ...uses } = JSON.parse(used);
    if (!paths) return text;
    const files = JSON.stringify(paths).replaceAll(`${FOLDER}/`, '');
    return text.replace(used, () => `Object.assign([${Object.values(uses)}],{paths:${files}})`);
  });

const md5 = (text: string) => createHash('md5').update(text).digest('hex');
const joinCode = (modules: Iterable<Module>) => [...modules].map(({ text }) => text).join('\n');

/**
 * Returns the modules that are already loaded when a chunk is requested, because every chunk that imports it
 * contains them.
 */
function loadedBefore(app: string, files: Map<string, string>, needs: Map<string, Set<Module>>) {
  const fetchers = new Map([...needs.keys()].map((name) => [name, new Set<string>()]));
  for (const from of [app, ...needs.keys()]) {
    const fetched = `${files.get(from)}${joinCode(needs.get(from) ?? [])}`.match(HASHED_FILE) ?? [];
    for (const name of fetched) if (name !== from) fetchers.get(name)?.add(from);
  }
  const all = new Set([...needs.values()].flatMap((modules) => [...modules]));
  const before = new Map([...needs.keys()].map((name) => [name, all]));
  // Start with all modules and remove missing ones until nothing changes, because chunks can import each other.
  for (let isDone = false; !isDone; ) {
    isDone = true;
    for (const [name, modules] of before) {
      const includesModule = (from: string, module: Module) =>
        needs.get(from)?.has(module) || before.get(from)?.has(module);
      const from = [...fetchers.get(name)!];
      const rest = [...modules].filter(
        (module) => from.length && from.every((fetcher) => includesModule(fetcher, module)),
      );
      if (rest.length === modules.size) continue;
      before.set(name, new Set(rest));
      isDone = false;
    }
  }
  return before;
}

/**
 * Metro puts all code that several lazy screens use into one large chunk, for which each of them would wait. This
 * function copies the code into each screen's chunk instead, except
 * - modules that are already loaded
 * - modules that the same three or more chunks need
 * - large modules that are rarely needed
 *
 * The last two become shared chunks. Paths of chunks that need them end with their indexes in `shared`, which
 * `src/app/loadSharedChunk.web.ts` reads. Returns `shared` and a function that renames the files in a text.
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
  // Metro doesn't load a chunk if its module exists already. A lazy module inside a shared chunk would
  // therefore lack its dependencies.
  const fetched = new Set([...parts.values()].map((id) => moduleById.get(id)!));
  for (const module of fetched) copied.add(module);
  const sharedFiles = [{ name: shared, users: later.filter(isLarge) }];
  files.set(shared, joinCode([...moduleById.values()].filter((module) => !copied.has(module))));

  const isWhole = (name: string) =>
    SELF_CONTAINED_CHUNKS.some((chunkName) => name.startsWith(`${chunkName}-`));
  const before = loadedBefore(app, files, needs);
  const copies = new Map(
    later.map((name) => {
      const copiedModules = [...needs.get(name)!].filter((module) => copied.has(module));
      return [
        name,
        isWhole(name) ? copiedModules : copiedModules.filter((module) => !before.get(name)!.has(module)),
      ];
    }),
  );
  const byUsers = new Map<string, Module[]>();
  for (const module of copied) {
    const users = later.filter((name) => !isWhole(name) && copies.get(name)!.includes(module));
    if (users.length < MIN_SHARING_CHUNKS || fetched.has(module)) continue;
    byUsers.set(users.join(), [...(byUsers.get(users.join()) ?? []), module]);
  }
  for (const [names, modules] of byUsers) {
    const text = joinCode(modules);
    if (text.length < MIN_SHARED_CHARACTERS) continue;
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

  // Browsers cache files by name, and each file's content depends on all others, so all names change together. Using the
  // same hash in all names also saves 1 KB in the initial bundle.
  const version = md5([...files.values()].join()).slice(0, 8);
  const newNames = new Map<string, string>();
  for (const name of [app, ...files.keys()]) {
    if (newNames.has(name)) continue;
    const stem = name.replace(HASH, '');
    const duplicateCount = [...newNames.keys()].filter(
      (usedName) => usedName.replace(HASH, '') === stem,
    ).length;
    newNames.set(name, `${stem}${duplicateCount || ''}-${version}.js`);
  }
  const renamed = (text: string) =>
    text.replace(
      HASHED_FILE,
      (dependencies) => newNames.get(groupOf.get(dependencies) ?? dependencies) ?? dependencies,
    );
  const withShared = (text: string) =>
    text.replace(HASHED_FILE, (dependencies) => {
      const indexes = sharedFiles.flatMap(({ users }, index) =>
        users.includes(dependencies) ? [index] : [],
      );
      return indexes.length && !groupOf.has(dependencies) ? `${dependencies}#${indexes}` : dependencies;
    });
  for (const name of groupOf.keys()) rmSync(join(folder, name), { force: true });
  for (const [name, text] of files) {
    rmSync(join(folder, name), { force: true });
    writeFileSync(join(folder, renamed(name)), shortenDependencies(renamed(withShared(text))));
  }
  return { renamed, shared: sharedFiles.map(({ name }) => `${FOLDER}/${renamed(name)}`) };
}
