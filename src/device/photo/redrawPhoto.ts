import { waitFor } from '../../core/backend/patience';
import { type FileData, readFile } from '../files/readFile';
import { LONGEST_SIDE, QUALITY } from './photoSize';

async function redraw(uri: string, type: string): Promise<FileData> {
  const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator');
  const photo = ImageManipulator.manipulate(uri);
  const whole = await photo.renderAsync();
  const { width, height } = whole;
  const fitting =
    Math.max(width, height) > LONGEST_SIDE
      ? await photo.resize(width > height ? { width: LONGEST_SIDE } : { height: LONGEST_SIDE }).renderAsync()
      : whole;
  const kept = { 'image/png': SaveFormat.PNG, 'image/webp': SaveFormat.WEBP }[type];
  const format = kept ?? SaveFormat.JPEG;
  const drawn = await fitting.saveAsync({ format, compress: QUALITY });
  // It fills 50 to 200 MB until something clears it away, maybe long after: small phones end an app over that.
  for (const used of new Set([photo, whole, fitting])) used.release();
  return { ...(await readFile(drawn.uri)), type: `image/${format}` };
}

/**
 * A photo drawn anew in the size that screens need: where and with what it was taken stays behind. It is on its way by then,
 * also for an iPhone that is being locked.
 */
export const redrawPhoto = (uri: string, type: string) => waitFor(redraw(uri, type));
