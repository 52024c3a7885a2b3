const OCR_IMAGE_WIDTH = 2000;
const MIN_IMAGE_WIDTH = 1100;

/** Returns the size for OCR, which works best at a width of about 2000 px. */
export function ocrImageSize(width: number, height: number) {
  const factor = Math.min(width < MIN_IMAGE_WIDTH ? 2.5 : 1, OCR_IMAGE_WIDTH / width);
  const scaledLength = (length: number) => Math.max(1, Math.round(length * factor));
  return { width: scaledLength(width), height: scaledLength(height) };
}

const grayLevelAt = (pixels: Uint8ClampedArray, offset: number) =>
  Math.floor(0.299 * pixels[offset] + 0.587 * pixels[offset + 1] + 0.114 * pixels[offset + 2]);

/** Keeps only the minimum of the colour channels, so that white text stands out on any background. */
export function isolateWhite(pixels: Uint8ClampedArray) {
  for (let offset = 0; offset < pixels.length; offset += 4)
    pixels[offset] =
      pixels[offset + 1] =
      pixels[offset + 2] =
        Math.min(pixels[offset], pixels[offset + 1], pixels[offset + 2]);
}

/** Converts the image to grayscale and stretches its contrast, ignoring the darkest and lightest 2 %. */
export function stretchContrast(pixels: Uint8ClampedArray) {
  const count = pixels.length / 4;
  const histogram = new Array<number>(256).fill(0);
  for (let offset = 0; offset < pixels.length; offset += 4) histogram[grayLevelAt(pixels, offset)]++;
  const levelAt = (fraction: number) => {
    let pixelCount = 0;
    return histogram.findIndex((frequency) => {
      pixelCount += frequency;
      return pixelCount >= count * fraction;
    });
  };
  const low = levelAt(0.02);
  const range = Math.max(8, levelAt(0.98) - low);
  const levels = histogram.map((_, grey) => {
    const contrast = Math.min(1, Math.max(0, (grey - low) / range));
    return Math.round(255 * contrast ** 0.9);
  });
  for (let offset = 0; offset < pixels.length; offset += 4)
    pixels[offset] = pixels[offset + 1] = pixels[offset + 2] = levels[grayLevelAt(pixels, offset)];
}
