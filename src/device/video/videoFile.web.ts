import type { FileData } from '../files/readFile';
import { blankBytesFor, type PrivateRange, parseVideo } from './videoParser';

const blobOf = ({ body }: FileData) => (body instanceof Blob ? body : new Blob([body]));

/** Returns the video's properties, or null for an unknown format. */
export function readVideoInfo(file: FileData) {
  const blob = blobOf(file);
  const read = async (from: number, to: number) => new Uint8Array(await blob.slice(from, to).arrayBuffer());
  return parseVideo(read, blob.size);
}

/** Returns a copy of the video without private metadata. The picked file stays unchanged. */
export async function stripPrivateData(file: FileData, secrets: PrivateRange[]): Promise<FileData> {
  const blob = blobOf(file);
  const parts: BlobPart[] = [];
  let offset = 0;
  for (const secret of secrets) {
    if (secret.to <= offset) continue;
    parts.push(
      blob.slice(offset, secret.from),
      blankBytesFor(secret).subarray(Math.max(0, offset - secret.from)),
    );
    offset = secret.to;
  }
  const body = new Blob([...parts, blob.slice(offset)], { type: file.type });
  return { body, size: body.size, type: file.type };
}

/** Does nothing: browsers free the memory of blobs themselves. */
export const deleteVideo = (_file: FileData) => {};
