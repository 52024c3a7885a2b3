import { drawResizedPhoto } from './drawPhoto';
import type { CropRect } from './photoSize';

/** A part of a photo, as a file of its own on this device. */
export async function cropPhoto(uri: string, part: CropRect, type?: string) {
  const { body, width, height } = await drawResizedPhoto(uri, type, part);
  return { uri: URL.createObjectURL(body), width, height, mimeType: body.type };
}
