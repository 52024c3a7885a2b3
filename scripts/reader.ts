import { cpSync, existsSync, mkdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { ROOT } from '../server/cluster';

const FILES = [
  'tesseract.js/dist/worker.min.js',
  'tesseract.js-core/tesseract-core-lstm.wasm.js',
  'tesseract.js-core/tesseract-core-simd-lstm.wasm.js',
  'tesseract.js-core/tesseract-core-relaxedsimd-lstm.wasm.js',
  '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz',
];

/** Lays what reads posters beside the page in the browser form: the first scan fetches it from the app itself. */
export function addReader(folder: string) {
  const reader = join(folder, 'reader');
  mkdirSync(reader, { recursive: true });
  for (const file of FILES) {
    const copy = join(reader, basename(file));
    if (!existsSync(copy)) cpSync(join(ROOT, 'node_modules', file), copy);
  }
}
