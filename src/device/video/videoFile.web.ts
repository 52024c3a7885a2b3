import type { FileData } from '../files/readFile';
import { nothingFor, readFilm, type Secret } from './film';

const blobOf = ({ body }: FileData) => (body instanceof Blob ? body : new Blob([body]));

/** What a video is made of; null when nobody here knows. */
export function readVideo(file: FileData) {
  const blob = blobOf(file);
  const read = async (from: number, to: number) => new Uint8Array(await blob.slice(from, to).arrayBuffer());
  return readFilm(read, blob.size);
}

/** The same video without what it tells besides; the picked file stays as it is. */
export async function withoutSecrets(file: FileData, secrets: Secret[]): Promise<FileData> {
  const blob = blobOf(file);
  const parts: BlobPart[] = [];
  let at = 0;
  for (const secret of secrets) {
    if (secret.to <= at) continue;
    parts.push(blob.slice(at, secret.from), nothingFor(secret).subarray(Math.max(0, at - secret.from)));
    at = secret.to;
  }
  const body = new Blob([...parts, blob.slice(at)], { type: file.type });
  return { body, size: body.size, type: file.type };
}

/** The browser gives its room back by itself. */
export const deleteVideo = (_file: FileData) => {};
