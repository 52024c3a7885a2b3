import type { ImageRef } from 'expo-image-manipulator';
import { trackPending } from '../../core/backend/requestTimeout';
import { type FileData, readFile } from '../files/readFile';
import {
  MAX_PHOTO_SIDE,
  PHOTO_COPIES,
  PHOTO_COPY_QUALITY,
  PHOTO_QUALITY,
  type ProcessedPhoto,
  photoCopyScaleOf,
} from './photoSize';

async function resizeWithCopies(uri: string, type: string): Promise<ProcessedPhoto> {
  const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator');
  const photo = ImageManipulator.manipulate(uri);
  const original = await photo.renderAsync();
  const bitmaps = [original];
  const format = { 'image/png': SaveFormat.PNG, 'image/webp': SaveFormat.WEBP }[type] ?? SaveFormat.JPEG;
  const save = async (bitmap: ImageRef, compress: number): Promise<FileData> => {
    const { uri } = await bitmap.saveAsync({ format, compress });
    return { ...(await readFile(uri)), type: `image/${format}` };
  };
  const resized = async ({ width }: ImageRef, scale: number) => {
    if (scale === 1) return bitmaps[bitmaps.length - 1];
    const bitmap = await photo.resize({ width: Math.round(width * scale) }).renderAsync();
    bitmaps.push(bitmap);
    return bitmap;
  };
  const full = await resized(
    original,
    Math.min(1, MAX_PHOTO_SIDE / Math.max(original.width, original.height)),
  );
  const file = await save(full, PHOTO_QUALITY);
  const copies = {} as NonNullable<ProcessedPhoto['copies']>;
  // From large to small: each copy is drawn from the previous one.
  for (const name of PHOTO_COPIES)
    copies[name] = await save(
      await resized(full, photoCopyScaleOf(name, full.width, full.height)),
      PHOTO_COPY_QUALITY,
    );
  // Release the bitmaps now. They take 50–200 MB until garbage collection, enough for small phones to kill
  // the app.
  for (const bitmap of [photo, ...bitmaps]) bitmap.release();
  return { ...file, copies };
}

/**
 * Resizes a photo for upload, which also removes its location and camera metadata. `trackPending` keeps iOS
 * from suspending the app meanwhile.
 */
export const resizePhoto = (uri: string, type: string) => trackPending(resizeWithCopies(uri, type));
