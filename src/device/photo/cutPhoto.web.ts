import { drawPhoto } from './drawPhoto';
import type { PhotoPart } from './photoSize';

/** A part of a photo, as a file of its own on this device. */
export async function cutPhoto(uri: string, part: PhotoPart, type?: string) {
  const { body, width, height } = await drawPhoto(uri, type, part);
  return { uri: URL.createObjectURL(body), width, height, mimeType: body.type };
}
