const OCR_IMAGE_WIDTH = 2000;
const MIN_IMAGE_WIDTH = 1100;

/** Returns the size for OCR, which works best at a width of about 2000 px. */
export function ocrImageSize(width: number, height: number) {
  const factor = Math.min(width < MIN_IMAGE_WIDTH ? 2.5 : 1, OCR_IMAGE_WIDTH / width);
  const side = (length: number) => Math.max(1, Math.round(length * factor));
  return { width: side(width), height: side(height) };
}

const grayLevelAt = (pixels: Uint8ClampedArray, at: number) =>
  Math.floor(0.299 * pixels[at] + 0.587 * pixels[at + 1] + 0.114 * pixels[at + 2]);

/** Keeps only the minimum of the colour channels, so that white text stands out on any background. */
export function isolateWhite(pixels: Uint8ClampedArray) {
  for (let at = 0; at < pixels.length; at += 4)
    pixels[at] = pixels[at + 1] = pixels[at + 2] = Math.min(pixels[at], pixels[at + 1], pixels[at + 2]);
}

/** Converts the image to grayscale and stretches its contrast, ignoring the darkest and lightest 2 %. */
export function stretchContrast(pixels: Uint8ClampedArray) {
  const count = pixels.length / 4;
  const histogram = new Array<number>(256).fill(0);
  for (let at = 0; at < pixels.length; at += 4) histogram[grayLevelAt(pixels, at)]++;
  const levelAt = (part: number) => {
    let pixelCount = 0;
    return histogram.findIndex((here) => {
      pixelCount += here;
      return pixelCount >= count * part;
    });
  };
  const low = levelAt(0.02);
  const range = Math.max(8, levelAt(0.98) - low);
  const levels = histogram.map((_, grey) => {
    const spread = Math.min(1, Math.max(0, (grey - low) / range));
    return Math.round(255 * spread ** 0.9);
  });
  for (let at = 0; at < pixels.length; at += 4)
    pixels[at] = pixels[at + 1] = pixels[at + 2] = levels[grayLevelAt(pixels, at)];
}
