import { existsSync } from 'node:fs';
import { join, relative } from 'node:path';
import { build, type Plugin } from 'esbuild';
import { ROOT } from '../../../../server/cluster';

const PLAIN = join(__dirname, '../plain');
/** What the opening's components are written down with. */
const WRITER: Record<string, string> = {
  react: 'react.ts',
  'react/jsx-runtime': 'react.ts',
  'react-native': 'native.ts',
  'react-native-safe-area-context': 'edges.ts',
};

/** Our own files that are named only for when somebody touches something. */
const LATER = [
  'src/core/backend/security.ts',
  'src/core/backend/requests.ts',
  'src/core/backend/backendClient.ts',
  'src/core/backend/errorReport.ts',
  'src/device/haptics.ts',
  'src/device/mediaSave.web.ts',
  'src/shell/arrowKeys.web.ts',
  'src/data/events/categoryFilters.ts',
];
const ENDINGS = ['.web.tsx', '.web.ts', '.tsx', '.ts', '.json'];

/** A stand-in may be passed around; whoever uses it while the opening is drawn is told which one it was. */
const standIn = (name: string) => `
const used = () => { throw new Error(${JSON.stringify(`The opening uses ${name}, which it leaves out.`)}) };
const part = new Proxy(function () {}, { apply: used, construct: used, get: (_, key) => typeof key === 'symbol' || key === 'prototype' ? undefined : used() });
module.exports = new Proxy({}, { get: (_, key) => key === '__esModule' || typeof key === 'symbol' ? undefined : part });`;

/** The opening runs nothing that comes from other packages, nor what the app fetches later. */
const onlyOurs = (left: Set<string>): Plugin => ({
  name: 'only ours',
  setup({ onResolve, onLoad }) {
    onResolve({ filter: /.*/ }, ({ path, kind, resolveDir }) => {
      if (kind === 'entry-point') return null;
      if (path.endsWith('.json') && !path.startsWith('.')) return { path: join(ROOT, 'node_modules', path) };
      if (WRITER[path]) return { path: join(PLAIN, WRITER[path]) };
      if (/\.(ttf|png)$/.test(path)) return { path, namespace: 'asset' };
      if (!path.startsWith('.') || kind === 'dynamic-import') return { path, namespace: 'unused' };
      const base = join(resolveDir, path);
      const file = ENDINGS.map((ending) => base + ending).find(existsSync) ?? base;
      const name = relative(ROOT, file).replaceAll('\\', '/');
      if (!LATER.includes(name)) return null;
      left.add(name);
      return { path: name, namespace: 'unused' };
    });
    // The page names its fonts itself.
    onLoad({ filter: /.*/, namespace: 'asset' }, () => ({ contents: `module.exports = ''` }));
    onLoad({ filter: /.*/, namespace: 'unused' }, ({ path }) => ({ contents: standIn(path) }));
  },
});

/** One file of the opening with all it stands on, as a script. */
export async function openingScript(
  settings: Record<string, string | undefined>,
  { entry = 'src/app/opening/page.ts', minify = true } = {},
) {
  const env = Object.entries(settings)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .map(([name, value]) => [`process.env.${name}`, JSON.stringify(value ?? '')]);
  const left = new Set<string>();
  const { outputFiles } = await build({
    entryPoints: [join(ROOT, entry)],
    bundle: true,
    minify,
    write: false,
    format: 'iife',
    target: 'es2022',
    jsx: 'automatic',
    resolveExtensions: ENDINGS,
    define: { __DEV__: 'false', 'process.env': '{}', ...Object.fromEntries(env) },
    plugins: [onlyOurs(left)],
  });
  const missing = LATER.filter((name) => !left.has(name));
  if (missing.length)
    throw new Error(`The opening leaves out files that it doesn't reach: ${missing.join(', ')}`);
  return outputFiles[0].text;
}
