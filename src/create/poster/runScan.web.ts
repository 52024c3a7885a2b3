import type { Worker } from 'tesseract.js';
import { withTimeout } from '../../core/withTimeout';
import { readingSize, sharpenLevels, whitesOnly } from './picture';
import { meaningfulLen, mergeLines, nameInOneLine, sureLines } from './text';

export const hasReader = true;

/** Where the app's own server keeps the reader and what it knows of English (`scripts/besides.ts`). */
const READER = '/reader';
const ENGINE_MS = 20_000;
const IMAGE_MS = 15_000;
/** Fewer letters than this, and the poster is looked at again, word by word. */
const FEW_LETTERS = 60;
/** Letters as high as a hand are read on a small picture alone, white ones on a bright ground by their white. */
const CLOSER_LOOKS = [
  { width: 600, isWhite: false },
  { width: 600, isWhite: true },
  { width: 400, isWhite: false },
];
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

interface Look {
  width: number;
  height: number;
  isWhite?: boolean;
}

/** The picture in this size, with its letters as clear as they get. */
function draw(image: HTMLImageElement, { width, height, isWhite }: Look) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, width, height);
  const drawn = context.getImageData(0, 0, width, height);
  if (isWhite) whitesOnly(drawn.data);
  sharpenLevels(drawn.data);
  context.putImageData(drawn, 0, 0);
  return canvas;
}

async function read(worker: Worker, picture: HTMLCanvasElement, mode: string) {
  await worker.setParameters({ tessedit_pageseg_mode: mode as never, preserve_interword_spaces: '1' });
  const { data } = await worker.recognize(picture, {}, { text: true, blocks: true });
  return { text: data.text, lines: sureLines(data, picture.width, picture.height) };
}

/** The words on a poster, or null when there are none. */
export async function runScan(uri: string, onProgress?: (part: number) => void): Promise<string | null> {
  const [{ createWorker }, image] = await Promise.all([loadTesseract(), loadImageEl(uri)]);
  const { naturalWidth, naturalHeight } = image;
  let isFirst = true;
  const worker = await createWorker('eng', 1, {
    workerPath: `${READER}/worker.min.js`,
    corePath: READER,
    langPath: READER,
    workerBlobURL: false,
    logger: ({ status, progress }) => {
      if (isFirst && status === 'recognizing text' && typeof progress === 'number') onProgress?.(progress);
    },
  });
  try {
    const first = await read(worker, draw(image, readingSize(naturalWidth, naturalHeight)), '3');
    isFirst = false;
    if (meaningfulLen(mergeLines(first.lines)) >= FEW_LETTERS) return nameInOneLine(first.text, first.lines);
    const seen = first.lines;
    for (const { width, isWhite } of CLOSER_LOOKS) {
      const height = Math.max(1, Math.round((naturalHeight * width) / naturalWidth));
      seen.push(...(await read(worker, draw(image, { width, height, isWhite }), '11')).lines);
    }
    const text = mergeLines(seen);
    return meaningfulLen(text) >= LEAST_LETTERS ? text : null;
  } finally {
    worker.terminate().catch(() => {});
  }
}
