import type { Worker } from 'tesseract.js';
import { withTimeout } from '../../core/withTimeout';
import { isolateWhite, ocrImageSize, stretchContrast } from './ocrImage';
import { confidentLines, joinNameLines, meaningfulLen, mergeRecognizedLines } from './recognizedLines';

export const hasPosterReader = true;

/** The OCR engine and its English data are hosted with the app (`scripts/staticAssets.ts`). */
const OCR_ASSETS_PATH = '/reader';
const ENGINE_TIMEOUT_MS = 20_000;
const IMAGE_TIMEOUT_MS = 15_000;
/** If fewer characters are recognized, the poster is scanned again for scattered words. */
const MIN_RECOGNIZED_LENGTH = 60;
/**
 * Very large letters are recognized only in small images, and white ones on a bright background only in the
 * `isWhite` version.
 */
const RETRY_SIZES = [
  { width: 600, isWhite: false },
  { width: 600, isWhite: true },
  { width: 400, isWhite: false },
];
const MIN_TEXT_LENGTH = 3;

type OcrEngine = typeof import('tesseract.js');
let ocrEngine: Promise<OcrEngine> | null = null;

function loadTesseract() {
  ocrEngine ??= withTimeout(import('tesseract.js'), ENGINE_TIMEOUT_MS, 'The reader').catch((error) => {
    ocrEngine = null;
    throw error;
  });
  return ocrEngine;
}

async function loadImageEl(uri: string) {
  const image = new Image();
  image.src = uri;
  await withTimeout(image.decode(), IMAGE_TIMEOUT_MS, 'The picture');
  return image;
}

interface ScanOptions {
  width: number;
  height: number;
  isWhite?: boolean;
}

/** Draws the image in this size, optimized for OCR. */
function drawForOcr(image: HTMLImageElement, { width, height, isWhite }: ScanOptions) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, width, height);
  const imageData = context.getImageData(0, 0, width, height);
  if (isWhite) isolateWhite(imageData.data);
  stretchContrast(imageData.data);
  context.putImageData(imageData, 0, 0);
  return canvas;
}

async function read(worker: Worker, picture: HTMLCanvasElement, mode: string) {
  await worker.setParameters({ tessedit_pageseg_mode: mode as never, preserve_interword_spaces: '1' });
  const { data } = await worker.recognize(picture, {}, { text: true, blocks: true });
  return { text: data.text, lines: confidentLines(data, picture.width, picture.height) };
}

/** Returns the poster's text, or null if there is none. */
export async function runScan(uri: string, onProgress?: (progress: number) => void): Promise<string | null> {
  const [{ createWorker }, image] = await Promise.all([loadTesseract(), loadImageEl(uri)]);
  const { naturalWidth, naturalHeight } = image;
  let isFirst = true;
  const worker = await createWorker('eng', 1, {
    workerPath: `${OCR_ASSETS_PATH}/worker.min.js`,
    corePath: OCR_ASSETS_PATH,
    langPath: OCR_ASSETS_PATH,
    workerBlobURL: false,
    logger: ({ status, progress }) => {
      if (isFirst && status === 'recognizing text' && typeof progress === 'number') onProgress?.(progress);
    },
  });
  try {
    const first = await read(worker, drawForOcr(image, ocrImageSize(naturalWidth, naturalHeight)), '3');
    isFirst = false;
    if (meaningfulLen(mergeRecognizedLines(first.lines)) >= MIN_RECOGNIZED_LENGTH)
      return joinNameLines(first.text, first.lines);
    const recognizedLines = first.lines;
    for (const { width, isWhite } of RETRY_SIZES) {
      const height = Math.max(1, Math.round((naturalHeight * width) / naturalWidth));
      recognizedLines.push(
        ...(await read(worker, drawForOcr(image, { width, height, isWhite }), '11')).lines,
      );
    }
    const text = mergeRecognizedLines(recognizedLines);
    return meaningfulLen(text) >= MIN_TEXT_LENGTH ? text : null;
  } finally {
    worker.terminate().catch(() => {});
  }
}
