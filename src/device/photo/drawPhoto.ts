import { type CropRect, MAX_PHOTO_SIDE, PHOTO_QUALITY } from './photoSize';

/**
 * Draws a region of an image at another scale. PNG and WebP keep their format, since they may be transparent.
 */
export async function drawRegion(
  source: CanvasImageSource,
  { x, y, width, height }: CropRect,
  scale: number,
  type?: string,
  quality = PHOTO_QUALITY,
) {
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(source, x, y, width, height, 0, 0, canvas.width, canvas.height);
  const format = type === 'image/png' || type === 'image/webp' ? type : 'image/jpeg';
  const body = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, format, quality));
  if (!body) throw new Error('The photo could not be drawn');
  return { body, canvas };
}

/** Draws a photo, or a region of it, on a canvas at upload size. */
export async function drawResizedPhoto(uri: string, type?: string, cropRect?: CropRect) {
  const photo = new Image();
  photo.src = uri;
  await photo.decode();
  const region = cropRect ?? { x: 0, y: 0, width: photo.naturalWidth, height: photo.naturalHeight };
  const scale = Math.min(1, MAX_PHOTO_SIDE / Math.max(region.width, region.height));
  const { body, canvas } = await drawRegion(photo, region, scale, type);
  return { body, canvas, width: canvas.width, height: canvas.height };
}
