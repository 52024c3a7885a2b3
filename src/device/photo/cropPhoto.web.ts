import { drawResizedPhoto } from './drawPhoto';
import type { CropRect } from './photoSize';

/** Crops a photo into a new local file. */
export async function cropPhoto(uri: string, cropRect: CropRect, type?: string) {
  const { body, width, height } = await drawResizedPhoto(uri, type, cropRect);
  return { uri: URL.createObjectURL(body), width, height, mimeType: body.type };
}
