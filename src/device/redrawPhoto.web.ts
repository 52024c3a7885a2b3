/*
 * Decodes the picture, draws it on a canvas at its new size and encodes the canvas. Only pixels
 * pass through.
 */
import { LONGEST_SIDE, QUALITY } from './photoSize';
import type { FileData } from './readFile';

/** A photo drawn anew in the size that screens need: where and with what it was taken stays behind. */
export async function redrawPhoto(uri: string, type: string): Promise<FileData> {
  const photo = new Image();
  photo.src = uri;
  await photo.decode();
  const { naturalWidth: width, naturalHeight: height } = photo;
  // Capped at 1, so a small photo isn't enlarged; one twice as long as `LONGEST_SIDE` gets 0.5.
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(photo, 0, 0, canvas.width, canvas.height);
  // Formats other than PNG and WebP become JPEG.
  const format = type === 'image/png' || type === 'image/webp' ? type : 'image/jpeg';
  const body = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, format, QUALITY));
  if (!body) throw new Error('The photo could not be drawn');
  // `toBlob` falls back to PNG for formats it can't write, so the type comes from the result.
  return { body, size: body.size, type: body.type };
}
