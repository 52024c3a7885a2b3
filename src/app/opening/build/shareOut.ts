import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** A module ends with its number and those of the modules it uses; `paths` names the files of those that come later. */
const MODULE = /^__d\([\s\S]*?\},(\d+),([[{].*[\]}])\);?$/gm;
const PATHS = '"paths":{';
/** How a module fetches another later: by its place among those it uses. Its name follows where a failure is caught. */
const FETCHED = /\w+\[(\d+)\],\w+\.paths[,)]/g;
const FOLDER = '/_expo/static/js/web';
const FILE = /[\w-]+-[\da-f]{32,}\.js/g;
const HASH = /[\da-f]{32,}(?=\.js$)/;
/** So much of the shared code belongs to few screens: it is not worth a copy in each of them. */
const LARGE = 300_000;

/**
 * Small files that the feed loads one after the other, right after its first card and then for members: each group becomes
 * one file. In a single one the strips would wait for all the rest.
 */
const GROUPS = [
  [
    'AfterStart',
    'NewSafetyAlert',
    'SafetyLine',
    'TonightAlert',
    'HiddenByAge',
    'explainLocation',
    'FirstNudge',
    'TrendingStrip',
  ],
  ['Stories', 'CrewNow', 'CrewMoves', 'SuggestedFollows', 'Birthdays', 'CheckInNudge', 'BirthdayLeadUp'],
];

interface Module {
  id: string;
  text: string;
  uses: string[];
}

function modulesOf(script: string): Module[] {
  return [...script.matchAll(MODULE)].map(([text, id, used]) => {
    const { paths = {}, ...uses } = JSON.parse(used);
    const ids = Object.values(uses).map(String);
    return { id, text, uses: ids.filter((one) => !(one in paths)) };
  });
}

const md5 = (text: string) => createHash('md5').update(text).digest('hex');
const joined = (modules: Iterable<Module>) => [...modules].map(({ text }) => text).join('\n');

/**
 * The bundler puts all code that two later screens use into one file, for which each of them would wait. Here every
 * later file gets a copy of what it needs; what is large and seldom needed stays in the shared file. Answers the
 * files' new names, and which of them still need the shared one.
 */
export function shareOut(folder: string, app: string, shared: string) {
  const files = new Map(
    readdirSync(folder)
      .filter((name) => HASH.test(name))
      .map((name) => [name, readFileSync(join(folder, name), 'utf8')]),
  );
  const all = files.get(shared)!;
  const codes = new Map(modulesOf(all).map(({ id, text }) => [id, text]));
  if (!codes.size) throw new Error(`No modules in ${shared}: the bundler writes them in another way.`);

  // What is fetched later, but also used by some screen at once, has no file of its own yet.
  const parts = new Map<string, string>();
  const withPath = (text: string, id: string) => {
    const name = `part-${md5(codes.get(id)!)}.js`;
    parts.set(name, id);
    const at = text.lastIndexOf(PATHS) + PATHS.length;
    return `${text.slice(0, at)}"${id}":"${FOLDER}/${name}"${text[at] === '}' ? '' : ','}${text.slice(at)}`;
  };
  for (const [name, script] of files) {
    const complete = script.replace(MODULE, (text, _, used) => {
      const { paths = {}, ...uses } = JSON.parse(used);
      const fetched = [...text.matchAll(FETCHED)].map(([, at]) => String(uses[at]));
      return [...new Set(fetched)].filter((id) => !(id in paths) && codes.has(id)).reduce(withPath, text);
    });
    files.set(name, complete);
  }
  const known = new Map(modulesOf(files.get(shared)!).map((module) => [module.id, module]));
  for (const [name, id] of parts) files.set(name, known.get(id)!.text);

  /** All shared modules that these ones stand on. */
  const neededBy = (modules: Module[], found = new Set<Module>()) => {
    for (const module of modules.flatMap(({ uses }) => uses).map((id) => known.get(id))) {
      if (module && !found.has(module)) neededBy([module], found.add(module));
    }
    return found;
  };

  const later = [...files.keys()].filter((name) => name !== app && name !== shared);
  const needs = new Map(later.map((name) => [name, neededBy(modulesOf(files.get(name)!))]));
  const users = later.filter((name) => joined(needs.get(name)!).length > LARGE);
  const copied = new Set(
    later.filter((name) => !users.includes(name)).flatMap((name) => [...needs.get(name)!]),
  );
  // The bundler's code doesn't fetch a file whose module is there: in the shared one it would be without its own needs.
  for (const id of parts.values()) copied.add(known.get(id)!);
  for (const [name, modules] of needs)
    files.set(name, `${files.get(name)}\n${joined([...modules].filter((one) => copied.has(one)))}`);
  files.set(shared, joined([...known.values()].filter((one) => !copied.has(one))));

  // A part whose module is in a group comes with the first such group.
  const groupOf = new Map<string, string>();
  const contents = new Map<string, string>();
  for (const names of GROUPS) {
    const members = names.map((name) => later.find((file) => file.startsWith(`${name}-`)));
    if (members.includes(undefined)) throw new Error(`No file for one of ${names.join(', ')}`);
    const modules = new Map(
      members.flatMap((name) => modulesOf(files.get(name!)!)).map((module) => [module.id, module]),
    );
    const inGroup = [...parts.keys()].filter((name) => modules.has(parts.get(name)!) && !groupOf.has(name));
    const [first, ...others] = [...(members as string[]), ...inGroup];
    files.set(first, joined(modules.values()));
    contents.set(first, members.join());
    for (const name of others) {
      groupOf.set(name, first);
      files.delete(name);
    }
  }

  // A browser keeps what it has once fetched under a name: other content, another name.
  const version = md5(all);
  const renamed = (text: string) =>
    text.replace(FILE, (found) => {
      const name = groupOf.get(found) ?? found;
      return files.has(name)
        ? name.replace(HASH, md5((contents.get(name) ?? name) + version).slice(0, 8))
        : name;
    });
  for (const name of groupOf.keys()) rmSync(join(folder, name), { force: true });
  for (const [name, text] of files) {
    rmSync(join(folder, name), { force: true });
    writeFileSync(join(folder, renamed(name)), renamed(text));
  }
  return { renamed, users: users.map(renamed) };
}
