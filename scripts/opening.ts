import { join } from 'node:path';
import { build, type Plugin } from 'esbuild';
import { ROOT } from '../server/cluster';

const PLAIN = join(ROOT, 'src/opening/plain');
/** What the opening's components are written down with. */
const WRITER: Record<string, string> = {
  react: 'react.ts',
  'react/jsx-runtime': 'react.ts',
  'react-native': 'native.ts',
  'react-native-safe-area-context': 'edges.ts',
};

/** What is named only for when somebody touches something, and what a style sheet brings. */
const LATER =
  /\/(security|links|calls|backendClient|errorReport|haptics|mediaSave|share|arrowKeys|categoryFilters)$|\.(ttf|png)$/;

/** The opening runs nothing that comes from other packages, nor what the app fetches later. */
const onlyOurs: Plugin = {
  name: 'only ours',
  setup({ onResolve, onLoad }) {
    onResolve({ filter: /.*/ }, ({ path, kind }) => {
      if (kind === 'entry-point') return null;
      if (path.endsWith('.json') && !path.startsWith('.')) return { path: join(ROOT, 'node_modules', path) };
      if (WRITER[path]) return { path: join(PLAIN, WRITER[path]) };
      const isOurs = path.startsWith('.') && kind !== 'dynamic-import' && !LATER.test(path);
      return isOurs ? null : { path, namespace: 'unused' };
    });
    onLoad({ filter: /.*/, namespace: 'unused' }, () => ({
      contents: 'module.exports = {}',
    }));
  },
};

/** The script that shows the first events before the app runs. */
export async function openingScript(settings: Record<string, string | undefined>) {
  const env = Object.entries(settings)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .map(([name, value]) => [`process.env.${name}`, JSON.stringify(value ?? '')]);
  const { outputFiles } = await build({
    entryPoints: [join(ROOT, 'src/opening/page.ts')],
    bundle: true,
    minify: true,
    write: false,
    format: 'iife',
    target: 'es2022',
    jsx: 'automatic',
    resolveExtensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.json'],
    define: { __DEV__: 'false', 'process.env': '{}', ...Object.fromEntries(env) },
    plugins: [onlyOurs],
  });
  return outputFiles[0].text;
}
