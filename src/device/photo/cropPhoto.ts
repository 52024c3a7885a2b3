/*
 * Cuts a rectangle out of a photo with `expo-image-manipulator`; anything but PNG is saved as
 * JPEG.
 */
import { type CropRect, PHOTO_QUALITY } from './photoSize';

/** Crops a photo into a new local file. */
export async function cropPhoto(uri: string, { x, y, width, height }: CropRect, type?: string) {
  const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator');
  // Flooring the size keeps the crop inside the photo: x 0.5 and width 99.5 of 100 give 1 + 99,
  // not 1 + 100.
  const cropped = await ImageManipulator.manipulate(uri)
    .crop({
      originX: Math.round(x),
      originY: Math.round(y),
      width: Math.floor(width),
      height: Math.floor(height),
    })
    .renderAsync();
  // PNG keeps the transparency.
  const format = type === 'image/png' ? SaveFormat.PNG : SaveFormat.JPEG;
  const file = await cropped.saveAsync({ format, compress: PHOTO_QUALITY });
  return { uri: file.uri, width: file.width, height: file.height, mimeType: `image/${format}` };
}
