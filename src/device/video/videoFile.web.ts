import type { FileData } from '../files/readFile';
import { blankBytesFor, type PrivateRange, parseVideo } from './videoParser';

const blobOf = ({ body }: FileData) => (body instanceof Blob ? body : new Blob([body]));

/** What a video is made of; null when nobody here knows. */
export function readVideoInfo(file: FileData) {
  const blob = blobOf(file);
  const read = async (from: number, to: number) => new Uint8Array(await blob.slice(from, to).arrayBuffer());
  return parseVideo(read, blob.size);
}

/** The same video without what it tells besides; the picked file stays as it is. */
export async function stripPrivateData(file: FileData, secrets: PrivateRange[]): Promise<FileData> {
  const blob = blobOf(file);
  const parts: BlobPart[] = [];
  let at = 0;
  for (const secret of secrets) {
    if (secret.to <= at) continue;
    parts.push(blob.slice(at, secret.from), blankBytesFor(secret).subarray(Math.max(0, at - secret.from)));
    at = secret.to;
  }
  const body = new Blob([...parts, blob.slice(at)], { type: file.type });
  return { body, size: body.size, type: file.type };
}

/** The browser gives its room back by itself. */
export const deleteVideo = (_file: FileData) => {};
