/*
 * Sends a file in one of two ways: a body with its own `upload` method goes out natively, any
 * other through `postFile`. Both take the same progress callback and abort signal.
 */
import type { File } from 'expo-file-system';
import { NO_LINE } from '../core/backend/noLine';
import { KEPT_SECONDS, postFile, type Sending, type Sent, STOPPED } from './postFile';
import type { FileData } from './readFile';

export type { Sending } from './postFile';

const isOnPhone = (body: FileData['body']): body is File => 'upload' in body;

/** Posts a file to the storage, straight from the phone's disk: a long video never lies in memory. */
export async function sendFile(
  url: string,
  file: FileData,
  headers: Record<string, string>,
  { onProgress, signal }: Sending,
): Promise<Sent> {
  // Blobs and buffers have no `upload`.
  if (!isOnPhone(file.body)) return postFile(url, file, headers, { onProgress, signal });
  try {
    const { status, body } = await file.body.upload(url, {
      headers: { ...headers, 'content-type': file.type, 'cache-control': `max-age=${KEPT_SECONDS}` },
      signal,
      // An unknown total of 0 would make the share NaN; 5 of 20 bytes gives 0.25.
      onProgress: ({ bytesSent, totalBytes }) => totalBytes > 0 && onProgress?.(bytesSent / totalBytes),
    });
    // A refusal such as 403 is an answer with `ok` false, not an error.
    return { ok: status >= 200 && status < 300, text: body };
  } catch {
    throw new Error(signal?.aborted ? STOPPED : NO_LINE);
  }
}
