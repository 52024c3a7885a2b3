import { existsSync, readFileSync } from 'node:fs';
import { basename, join, relative } from 'node:path';
import { build, type Plugin } from 'esbuild';
import minify from '../../../../scripts/minifier';
import { ROOT } from '../../../../server/cluster';

const STAND_IN_FOLDER = join(__dirname, '../plain');
/** Minimal versions of React and React Native that render to HTML, by the packages they replace. */
const REACT_STAND_INS: Record<string, string> = {
  react: 'react.ts',
  'react/jsx-runtime': 'react.ts',
  'react-native': 'native.ts',
  'react-native-safe-area-context': '../../../ui/standIns/edges.web.ts',
};

/** Files of the app that run only after a tap or an error. The build replaces them with stubs. */
const LATER = [
  'src/core/backend/security.ts',
  'src/core/backend/requests.ts',
  'src/core/backend/backendClient.ts',
  'src/device/haptics.ts',
  'src/device/files/mediaSave.web.ts',
  'src/shell/arrowKeys.web.ts',
  'src/core/backend/usage.ts',
  'src/data/events/door/checkinQueue.ts',
  'src/data/events/eventBroadcasts.ts',
  'src/data/events/feeds/feedManager.ts',
  'src/data/kit/queryCache.ts',
  'src/data/kit/realtimeManager.ts',
  'src/device/soundFx.ts',
  'src/event/goingPeople.ts',
  'src/event/touchDown.ts',
  'src/eventkit/rsvp/rsvpActions.ts',
  'src/eventkit/eventActions.ts',
  'src/eventkit/rsvp/rsvpOutbox.ts',
  'src/eventkit/media/batchedLikes.ts',
  'src/eventkit/media/mediaLikes.ts',
  'src/eventkit/eventReads.ts',
  'src/eventkit/reminders.ts',
  'src/eventkit/rsvp/waitlist.ts',
  'src/theme/paintDocument.web.ts',
  'src/ui/ErrorState.tsx',
  'src/ui/InlineError.tsx',
];
/** These options save 5 % compared with esbuild's own minifier. */
const MINIFY_OPTIONS = {
  module: true,
  compress: { ecma: 2020, passes: 3, keep_fargs: false, pure_getters: true, unsafe_arrows: true },
};
const EXTENSIONS = ['.web.tsx', '.web.ts', '.tsx', '.ts', '.json'];

/**
 * Replaces excluded modules. The stub can be passed around, but throws with the module's name when it is
 * called.
 */
const STUB_MODULE = `module.exports = (name) => {
  const used = () => { throw new Error('The opening uses ' + name + ', which it leaves out.') };
  const part = new Proxy(function () {}, { apply: used, construct: used, get: (_, key) => typeof key === 'symbol' || key === 'prototype' ? undefined : used() });
  const parts = new Proxy({}, { get: (_, key) => key === '__esModule' || typeof key === 'symbol' ? undefined : part });
  // Imports are looked up in the module's prototype.
  return Object.create(parts);
}`;

/** Replaces npm packages and the files in `LATER` with stubs. */
const stubPackagesPlugin = (left: Set<string>, isShown: (icon: string) => boolean): Plugin => ({
  name: 'only ours',
  setup({ onResolve, onLoad }) {
    onResolve({ filter: /.*/ }, ({ path, kind, resolveDir, importer }) => {
      if (kind === 'entry-point') return null;
      if (path === 'stand-in') return { path, namespace: path };
      // The feed loads the static event page after a tap. Other dynamic imports never run.
      if (kind === 'dynamic-import')
        return /opening[\\/]feed\.ts$/.test(importer) ? null : { path: 'later', external: true };
      if (path.endsWith('.json') && !path.startsWith('.')) return { path: join(ROOT, 'node_modules', path) };
      if (REACT_STAND_INS[path]) return { path: join(STAND_IN_FOLDER, REACT_STAND_INS[path]) };
      if (/\.(ttf|png)$/.test(path)) return { path, namespace: 'asset' };
      if (!path.startsWith('.')) return { path, namespace: 'unused' };
      const base = join(resolveDir, path);
      const file = EXTENSIONS.map((ending) => base + ending).find(existsSync) ?? base;
      const name = relative(ROOT, file).replaceAll('\\', '/');
      if (!LATER.includes(name)) return null;
      left.add(name);
      return { path: name, namespace: 'unused' };
    });
    onLoad({ filter: /-icons\.json$/ }, ({ path }) => ({
      loader: 'json',
      contents: JSON.stringify(JSON.parse(readFileSync(path, 'utf8')), (name, value) =>
        !name || isShown(name) ? value : undefined,
      ),
    }));
    // The page declares the fonts itself.
    onLoad({ filter: /.*/, namespace: 'asset' }, () => ({ contents: `module.exports = ''` }));
    onLoad({ filter: /.*/, namespace: 'unused' }, ({ path }) => ({
      contents: `module.exports = require('stand-in')(${JSON.stringify(path)})`,
    }));
    onLoad({ filter: /.*/, namespace: 'stand-in' }, () => ({ contents: STUB_MODULE }));
  },
});

/**
 * Bundles the static shell: one script for the feed, one for the event page, one with their common code.
 * `whole` builds two self-contained scripts instead.
 */
export async function buildOpeningScripts(
  settings: Record<string, string | undefined>,
  { whole = false } = {},
) {
  const env = Object.entries(settings)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .map(([name, value]) => [`process.env.${name}`, JSON.stringify(value ?? '')]);
  const left = new Set<string>();
  const bundle = async (isShown: (icon: string) => boolean) => {
    const { outputFiles } = await build({
      entryPoints: ['feed', 'event'].map((name) => join(ROOT, `src/app/opening/${name}.ts`)),
      outdir: ROOT,
      entryNames: whole ? '[name]' : 'opening-[name]-[hash]',
      chunkNames: 'opening-both-[hash]',
      bundle: true,
      splitting: !whole,
      minify: !whole,
      write: false,
      format: whole ? 'iife' : 'esm',
      target: 'es2022',
      jsx: 'automatic',
      resolveExtensions: EXTENSIONS,
      define: { __DEV__: 'false', 'process.env': '{}', ...Object.fromEntries(env) },
      plugins: [stubPackagesPlugin(left, isShown)],
    });
    return outputFiles;
  };
  // The icon tables contain the icons of all screens. The first build finds the names in use, the second
  // includes only those icons.
  const code = (await bundle(() => false)).map(({ text }) => text).join('\n');
  const files = await bundle((icon) => code.includes(`"${icon}"`));
  const missing = LATER.filter((name) => !left.has(name));
  if (missing.length)
    throw new Error(`The opening leaves out files that it doesn't reach: ${missing.join(', ')}`);
  return Promise.all(
    files.map(async ({ path, text }) => ({
      name: basename(path),
      text: whole ? text : (await minify({ code: text, reserved: [], config: MINIFY_OPTIONS })).code,
    })),
  );
}
