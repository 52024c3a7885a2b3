import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { earlyRequestsScript, lastThemeScript } from './inlineScripts';
import { buildOpeningScripts } from './openingScripts';
import { splitSharedChunk } from './splitSharedChunk';

const SCRIPTS = '_expo/static/js/web';
const SHARED_SCRIPT = /<script src="([^"]*\/__common-[^"]*)" defer><\/script>/;
const RUNTIME_SCRIPT = /<script src="([^"]*\/__expo-metro-runtime-[^"]*)" defer><\/script>/;
const APP_SCRIPT = /<script src="([^"]*\/index-[^"]*)" defer>/;
const FONT_FILE = /((?:line|material)-icons)\.[^/]*ttf$/;

/** Makes V8 compile all functions of a script while loading it, because nearly all of them run at startup. */
const COMPILE_EAGERLY = '//# allFunctionsCalledOnLoad\n';

/** Returns tags that preload the icon fonts, so that icons appear together with the first text. */
const fontTags = (folder: string) =>
  (readdirSync(folder, { recursive: true }) as string[]).flatMap((name) => {
    const family = FONT_FILE.exec(name)?.[1].toLowerCase();
    const url = `/${name.replaceAll('\\', '/')}`;
    const face = `<style>@font-face { font-family: ${family}; src: url(${url}) }</style>`;
    return family ? [`<link rel="preload" as="font" crossorigin href="${url}">`, face] : [];
  });

/** Builds the scripts of the static shell (`src/app/opening`) and returns the tags that load them. */
async function staticShellTags(folder: string, settings: Record<string, string | undefined>) {
  const { EXPO_PUBLIC_BACKEND_URL: backend, EXPO_PUBLIC_BACKEND_KEY: key } = settings;
  if (!backend || !key) return [];
  const scripts = await buildOpeningScripts(settings);
  for (const { name, text } of scripts) writeFileSync(join(folder, SCRIPTS, name), COMPILE_EAGERLY + text);
  const [feed, event, both] = ['feed', 'event', 'both'].map(
    (part) => `/${SCRIPTS}/${scripts.find(({ name }) => name.startsWith(`opening-${part}-`))!.name}`,
  );
  return [earlyRequestsScript(backend, key, { feed, event, both })];
}

/** Returns the URLs of the chunks with these names. */
const chunkUrls = (folder: string, parts: string[]) =>
  readdirSync(join(folder, SCRIPTS))
    .filter((name) => parts.includes(name.split('-')[0]))
    .map((name) => `/${SCRIPTS}/${name}`)
    .join(' ');

/** Adds preloads, inline scripts and the static shell to the exported `index.html`. */
export async function finishIndexHtml(folder: string, settings: Record<string, string | undefined>) {
  const file = join(folder, 'index.html');
  const page = readFileSync(file, 'utf8');
  const [, shared] = SHARED_SCRIPT.exec(page) ?? [];
  const [, runtime] = RUNTIME_SCRIPT.exec(page) ?? [];
  const [, app] = APP_SCRIPT.exec(page) ?? [];
  if (!shared || !runtime || !app) throw new Error('The page names its scripts in another way.');
  const { renamed, shared: sharedFiles } = splitSharedChunk(
    join(folder, SCRIPTS),
    basename(app),
    basename(shared),
  );
  const entry = join(folder, renamed(app));
  const code = [join(folder, renamed(runtime)), entry].map((name) => readFileSync(name, 'utf8'));
  writeFileSync(entry, COMPILE_EAGERLY + code.join('\n'));
  rmSync(join(folder, renamed(runtime)));

  const shell = await staticShellTags(folder, settings);
  const head = [
    ...shell,
    lastThemeScript,
    ...fontTags(folder),
    `<meta name="event-code" content="${chunkUrls(folder, ['eventPage', 'SheetFrame'])}">`,
    `<meta name="shared-code" content="${sharedFiles.join(' ')}">`,
    '</head>',
  ];
  writeFileSync(
    file,
    renamed(page.replace(SHARED_SCRIPT, '').replace(RUNTIME_SCRIPT, ''))
      // `earlyRequestsScript` starts the app's script instead.
      .replace(APP_SCRIPT, shell.length ? '<script src="$1" defer type="app">' : '$&')
      .replace('</head>', () => head.join('\n')),
  );
}
