import type { FileData } from '../files/readFile';
import { drawPart, drawPhoto } from './drawPhoto';
import { COPY_QUALITY, copyScale, type DrawnPhoto } from './photoSize';

const fileOf = (body: Blob): FileData => ({ body, size: body.size, type: body.type });

/** A photo drawn anew in the size that screens need: where and with what it was taken stays behind. */
export async function redrawPhoto(uri: string, type: string): Promise<DrawnPhoto> {
  const { body, canvas, width, height } = await drawPhoto(uri, type);
  const copy = async (name: 'card' | 'icon') => {
    const scale = copyScale(name, width, height);
    return fileOf((await drawPart(canvas, { x: 0, y: 0, width, height }, scale, type, COPY_QUALITY)).body);
  };
  return { ...fileOf(body), copies: { card: await copy('card'), icon: await copy('icon') } };
}
