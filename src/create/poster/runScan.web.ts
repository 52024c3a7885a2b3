import type { Worker } from 'tesseract.js';
import { readingSize, sharpenLevels } from './picture';
import { meaningfulLen, mergeText } from './text';
import { withTimeout } from './withTimeout';

export const hasReader = true;

/** Where the app's own server keeps the reader and what it knows of English (`scripts/reader.ts`). */
const READER = '/reader';
const ENGINE_MS = 20_000;
const IMAGE_MS = 15_000;
/** Fewer letters than this, and the poster is looked at once more, word by word. */
const FEW_LETTERS = 60;
const LEAST_LETTERS = 3;

type Engine = typeof import('tesseract.js');
let engine: Promise<Engine> | null = null;

function loadTesseract() {
  engine ??= withTimeout(import('tesseract.js'), ENGINE_MS, 'The reader').catch((error) => {
    engine = null;
    throw error;
  });
  return engine;
}

async function loadImageEl(uri: string) {
  const image = new Image();
  image.src = uri;
  await withTimeout(image.decode(), IMAGE_MS, 'The picture');
  return image;
}

async function preprocess(uri: string): Promise<string | HTMLCanvasElement> {
  try {
    const image = await loadImageEl(uri);
    if (!image.naturalWidth || !image.naturalHeight) return uri;
    const canvas = document.createElement('canvas');
    const { width, height } = Object.assign(canvas, readingSize(image.naturalWidth, image.naturalHeight));
    const context = canvas.getContext('2d')!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(image, 0, 0, width, height);
    const drawn = context.getImageData(0, 0, width, height);
    sharpenLevels(drawn.data);
    context.putImageData(drawn, 0, 0);
    return canvas;
  } catch {
    return uri;
  }
}

async function read(worker: Worker, picture: string | HTMLCanvasElement, mode: string) {
  await worker.setParameters({ tessedit_pageseg_mode: mode as never, preserve_interword_spaces: '1' });
  return (await worker.recognize(picture)).data.text;
}

/** The words on a poster, or null when there are none. */
export async function runScan(uri: string, onProgress?: (part: number) => void): Promise<string | null> {
  const [{ createWorker }, picture] = await Promise.all([loadTesseract(), preprocess(uri)]);
  const worker = await createWorker('eng', 1, {
    workerPath: `${READER}/worker.min.js`,
    corePath: READER,
    langPath: READER,
    workerBlobURL: false,
    logger: ({ status, progress }) => {
      if (status === 'recognizing text' && typeof progress === 'number') onProgress?.(progress);
    },
  });
  try {
    const first = await read(worker, picture, '3');
    const text =
      meaningfulLen(first) < FEW_LETTERS ? mergeText(first, await read(worker, picture, '11')) : first;
    return meaningfulLen(text) >= LEAST_LETTERS ? text.trim() : null;
  } finally {
    worker.terminate().catch(() => {});
  }
}
