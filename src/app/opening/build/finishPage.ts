import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { askAhead, lastColours } from './firstLines';
import { openingScripts } from './openingScripts';
import { shareOut } from './shareOut';

const SCRIPTS = '_expo/static/js/web';
const SHARED = /<script src="([^"]*\/__common-[^"]*)" defer><\/script>/;
const RUNTIME = /<script src="([^"]*\/__expo-metro-runtime-[^"]*)" defer><\/script>/;
const APP = /<script src="([^"]*\/index-[^"]*)" defer>/;
const FONTS = /((?:line|material)-icons)\.[^/]*ttf$/;

/** Nearly all of a script with this line runs at once: a browser that knows it makes it ready while it loads. */
const READ_WHOLE = '//# allFunctionsCalledOnLoad\n';

/** The icons' fonts are there with the first words. */
const fonts = (folder: string) =>
  (readdirSync(folder, { recursive: true }) as string[]).flatMap((name) => {
    const family = FONTS.exec(name)?.[1].toLowerCase();
    const url = `/${name.replaceAll('\\', '/')}`;
    const face = `<style>@font-face { font-family: ${family}; src: url(${url}) }</style>`;
    return family ? [`<link rel="preload" as="font" crossorigin href="${url}">`, face] : [];
  });

/** What shows the first events, or a linked one, before the app runs (`src/app/opening`). */
async function opening(folder: string, settings: Record<string, string | undefined>) {
  const { EXPO_PUBLIC_BACKEND_URL: backend, EXPO_PUBLIC_BACKEND_KEY: key } = settings;
  if (!backend || !key) return [];
  const scripts = await openingScripts(settings);
  for (const { name, text } of scripts) writeFileSync(join(folder, SCRIPTS, name), READ_WHOLE + text);
  const [feed, event, both] = ['feed', 'event', 'both'].map(
    (part) => `/${SCRIPTS}/${scripts.find(({ name }) => name.startsWith(`opening-${part}-`))!.name}`,
  );
  return [askAhead(backend, key, { feed, event, both })];
}

/** The files of these later parts. */
const codeOf = (folder: string, parts: string[]) =>
  readdirSync(join(folder, SCRIPTS))
    .filter((name) => parts.includes(name.split('-')[0]))
    .map((name) => `/${SCRIPTS}/${name}`)
    .join(' ');

/** Lets the browser begin with what the first screen needs; later screens bring what they need themselves. */
export async function finishPage(folder: string, settings: Record<string, string | undefined>) {
  const file = join(folder, 'index.html');
  const page = readFileSync(file, 'utf8');
  const [, shared] = SHARED.exec(page) ?? [];
  const [, runtime] = RUNTIME.exec(page) ?? [];
  const [, app] = APP.exec(page) ?? [];
  if (!shared || !runtime || !app) throw new Error('The page names its scripts in another way.');
  const { renamed, shared: sharedFiles } = shareOut(join(folder, SCRIPTS), basename(app), basename(shared));
  const entry = join(folder, renamed(app));
  const code = [join(folder, renamed(runtime)), entry].map((name) => readFileSync(name, 'utf8'));
  writeFileSync(entry, READ_WHOLE + code.join('\n'));
  rmSync(join(folder, renamed(runtime)));

  const shell = await opening(folder, settings);
  const head = [
    ...shell,
    lastColours,
    ...fonts(folder),
    `<meta name="event-code" content="${codeOf(folder, ['eventPage', 'SheetFrame'])}">`,
    `<meta name="shared-code" content="${sharedFiles.join(' ')}">`,
    '</head>',
  ];
  writeFileSync(
    file,
    renamed(page.replace(SHARED, '').replace(RUNTIME, ''))
      // The first lines start it (`askAhead`).
      .replace(APP, shell.length ? '<script src="$1" defer type="app">' : '$&')
      .replace('</head>', () => head.join('\n')),
  );
}
