import type { ImageRef } from 'expo-image-manipulator';
import { waitFor } from '../../core/backend/patience';
import { type FileData, readFile } from '../files/readFile';
import { COPIES, COPY_QUALITY, copyScale, type DrawnPhoto, LONGEST_SIDE, QUALITY } from './photoSize';

async function redraw(uri: string, type: string): Promise<DrawnPhoto> {
  const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator');
  const photo = ImageManipulator.manipulate(uri);
  const whole = await photo.renderAsync();
  const used = [whole];
  const format = { 'image/png': SaveFormat.PNG, 'image/webp': SaveFormat.WEBP }[type] ?? SaveFormat.JPEG;
  const save = async (drawn: ImageRef, compress: number): Promise<FileData> => {
    const { uri } = await drawn.saveAsync({ format, compress });
    return { ...(await readFile(uri)), type: `image/${format}` };
  };
  const resized = async ({ width }: ImageRef, scale: number) => {
    if (scale === 1) return used[used.length - 1];
    const drawn = await photo.resize({ width: Math.round(width * scale) }).renderAsync();
    used.push(drawn);
    return drawn;
  };
  const full = await resized(whole, Math.min(1, LONGEST_SIDE / Math.max(whole.width, whole.height)));
  const file = await save(full, QUALITY);
  const copies = {} as NonNullable<DrawnPhoto['copies']>;
  // From large to small: each copy is drawn from the one before it.
  for (const name of COPIES)
    copies[name] = await save(await resized(full, copyScale(name, full.width, full.height)), COPY_QUALITY);
  // It fills 50 to 200 MB until something clears it away, maybe long after: small phones end an app over that.
  for (const drawn of [photo, ...used]) drawn.release();
  return { ...file, copies };
}

/**
 * A photo drawn anew in the size that screens need: where and with what it was taken stays behind. It is on its way by then,
 * also for an iPhone that is being locked.
 */
export const redrawPhoto = (uri: string, type: string) => waitFor(redraw(uri, type));
