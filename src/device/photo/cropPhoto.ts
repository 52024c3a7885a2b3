import { type CropRect, PHOTO_QUALITY } from './photoSize';

/** A part of a photo, as a file of its own on this device. */
export async function cropPhoto(uri: string, { x, y, width, height }: CropRect, type?: string) {
  const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator');
  const cropped = await ImageManipulator.manipulate(uri)
    .crop({
      originX: Math.round(x),
      originY: Math.round(y),
      width: Math.floor(width),
      height: Math.floor(height),
    })
    .renderAsync();
  // What shines through stays so.
  const format = type === 'image/png' ? SaveFormat.PNG : SaveFormat.JPEG;
  const file = await cropped.saveAsync({ format, compress: PHOTO_QUALITY });
  return { uri: file.uri, width: file.width, height: file.height, mimeType: `image/${format}` };
}
