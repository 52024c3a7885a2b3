import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { dataFolder } from '../../server/cluster';
import { exportLocalWeb } from '../app-build';

const SHOWN = 10;
const SCRIPTS = '_expo/static/js/web';

const kilobytes = (bytes: number) => `${(bytes / 1000).toFixed(1)} KB`;

/** The code that later screens share travels in one file: how large it is, and what fills it. */
export async function lateFigures(): Promise<[string, string][]> {
  const folder = join(dataFolder(), 'mapped');
  await exportLocalWeb(folder, '--source-maps');
  const scripts = join(folder, SCRIPTS);
  const name = readdirSync(scripts).find((file) => /^__common-.*\.js$/.test(file))!;
  const script = readFileSync(join(scripts, name), 'utf8');
  const { sources } = JSON.parse(readFileSync(join(scripts, `${name}.map`), 'utf8')) as { sources: string[] };
  rmSync(folder, { recursive: true });

  // Each module has a line of its own, and the map names them in the same order.
  const lines = script.split('\n').filter((line) => line.startsWith('__d('));
  if (lines.length !== sources.length) throw new Error('The bundler writes modules or maps in another way.');
  const modules = lines.map((line, at) => ({ from: sources[at], size: line.length }));
  const largest = modules.sort((a, b) => b.size - a.size).slice(0, SHOWN);
  return [
    ['as it travels', `${kilobytes(gzipSync(script).length)} (of ${modules.length} modules)`],
    ...largest.map(({ from, size }): [string, string] => [
      from.replace(/^.*node_modules\/|^\/?(?=src\/)/, ''),
      kilobytes(size),
    ]),
  ];
}
