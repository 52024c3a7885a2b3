import { cpSync, existsSync, mkdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { ROOT } from '../server/cluster';

/** Files that the app loads from its own origin on first use, by folder. */
const ASSETS = {
  // Text recognition for posters.
  reader: [
    'tesseract.js/dist/worker.min.js',
    'tesseract.js-core/tesseract-core-lstm.wasm.js',
    'tesseract.js-core/tesseract-core-simd-lstm.wasm.js',
    'tesseract.js-core/tesseract-core-relaxedsimd-lstm.wasm.js',
    '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz',
  ],
  // Worker that parses the map's vector tiles.
  map: ['maplibre-gl/dist/maplibre-gl-worker.mjs'],
};

/** Copies files that bypass the bundler into the folder of the web app. */
export function addStaticAssets(folder: string) {
  for (const [name, files] of Object.entries(ASSETS)) {
    mkdirSync(join(folder, name), { recursive: true });
    for (const file of files) {
      const copy = join(folder, name, basename(file));
      if (!existsSync(copy)) cpSync(join(ROOT, 'node_modules', file), copy);
    }
  }
}
