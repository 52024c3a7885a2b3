import type { FileData } from '../files/readFile';
import { drawRegion, drawResizedPhoto } from './drawPhoto';
import { PHOTO_COPY_QUALITY, type ProcessedPhoto, photoCopyScaleOf } from './photoSize';

const fileDataOf = (body: Blob): FileData => ({ body, size: body.size, type: body.type });

/** Resizes a photo for upload, which also removes its location and camera metadata. */
export async function resizePhoto(uri: string, type: string): Promise<ProcessedPhoto> {
  const { body, canvas, width, height } = await drawResizedPhoto(uri, type);
  const copy = async (name: 'card' | 'icon') => {
    const scale = photoCopyScaleOf(name, width, height);
    return fileDataOf(
      (await drawRegion(canvas, { x: 0, y: 0, width, height }, scale, type, PHOTO_COPY_QUALITY)).body,
    );
  };
  return { ...fileDataOf(body), copies: { card: await copy('card'), icon: await copy('icon') } };
}
