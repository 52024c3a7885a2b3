import { cpSync, existsSync, mkdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { ROOT } from '../server/cluster';

/** What the app fetches from its own address when it first needs it, by folder. */
const ASSETS = {
  // Reads posters.
  reader: [
    'tesseract.js/dist/worker.min.js',
    'tesseract.js-core/tesseract-core-lstm.wasm.js',
    'tesseract.js-core/tesseract-core-simd-lstm.wasm.js',
    'tesseract.js-core/tesseract-core-relaxedsimd-lstm.wasm.js',
    '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz',
  ],
  // Cuts the map's tiles into shapes, beside the page's own thread.
  map: ['maplibre-gl/dist/maplibre-gl-worker.mjs'],
};

/** Lays the files that don't go through the bundler beside the page of the browser form. */
export function addStaticAssets(folder: string) {
  for (const [name, files] of Object.entries(ASSETS)) {
    mkdirSync(join(folder, name), { recursive: true });
    for (const file of files) {
      const copy = join(folder, name, basename(file));
      if (!existsSync(copy)) cpSync(join(ROOT, 'node_modules', file), copy);
    }
  }
}
