import { LONGEST_SIDE, type PhotoPart, QUALITY } from './photoSize';

/** A browser's drawing of a photo, or of a part of it, in the size that screens need. */
export async function drawPhoto(uri: string, type?: string, part?: PhotoPart) {
  const photo = new Image();
  photo.src = uri;
  await photo.decode();
  const { x, y, width, height } = part ?? {
    x: 0,
    y: 0,
    width: photo.naturalWidth,
    height: photo.naturalHeight,
  };
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(photo, x, y, width, height, 0, 0, canvas.width, canvas.height);
  const format = type === 'image/png' || type === 'image/webp' ? type : 'image/jpeg';
  const body = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, format, QUALITY));
  if (!body) throw new Error('The photo could not be drawn');
  return { body, width: canvas.width, height: canvas.height };
}
