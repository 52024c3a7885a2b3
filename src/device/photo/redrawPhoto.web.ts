import type { FileData } from '../files/readFile';
import { drawPhoto } from './drawPhoto';

/** A photo drawn anew in the size that screens need: where and with what it was taken stays behind. */
export async function redrawPhoto(uri: string, type: string): Promise<FileData> {
  const { body } = await drawPhoto(uri, type);
  return { body, size: body.size, type: body.type };
}
