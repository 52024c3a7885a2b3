import type { File } from 'expo-file-system';
import { AppState } from 'react-native';
import { NETWORK_ERROR } from '../../core/backend/networkError';
import { trackPending } from '../../core/backend/requestTimeout';
import {
  CACHE_MAX_AGE_SECONDS,
  postFile,
  UPLOAD_STALL_TIMEOUT_MS,
  UPLOAD_STOPPED,
  type UploadOptions,
  type UploadResponse,
} from './postFile';
import type { FileData } from './readFile';

export type { UploadOptions } from './postFile';

/**
 * Interval for detecting a stalled upload. Counting intervals instead of clock time ignores the time a phone
 * sleeps.
 */
const STALL_CHECK_MS = 10_000;

const isNativeFile = (body: FileData['body']): body is File => 'upload' in body;

/** Uploads a file directly from the phone's disk, so that long videos don't fill memory. */
export async function sendFile(
  url: string,
  file: FileData,
  headers: Record<string, string>,
  { onProgress, signal }: UploadOptions,
): Promise<UploadResponse> {
  if (!isNativeFile(file.body)) return postFile(url, file, headers, { onProgress, signal });
  const abortController = new AbortController();
  const abort = () => abortController.abort();
  signal?.addEventListener('abort', abort);
  // iOS: a background upload waits for a connection for days, so abort it when no data is sent.
  let stalledMs = 0;
  const stallTimer = setInterval(() => {
    stalledMs += STALL_CHECK_MS;
    if (stalledMs >= UPLOAD_STALL_TIMEOUT_MS) abort();
  }, STALL_CHECK_MS);
  try {
    if (signal?.aborted) abort();
    // iOS may delay background uploads until Wi-Fi and a charger are available. Photos are small enough for a
    // foreground upload, but an interrupted video would restart from the beginning.
    const isPicture = file.type.startsWith('image/');
    const upload = file.body.upload(url, {
      headers: { ...headers, 'content-type': file.type, 'cache-control': `max-age=${CACHE_MAX_AGE_SECONDS}` },
      signal: abortController.signal,
      sessionType: isPicture && AppState.currentState === 'background' ? 'foreground' : 'background',
      onProgress({ bytesSent, totalBytes }) {
        stalledMs = 0;
        if (totalBytes > 0) onProgress?.(bytesSent / totalBytes);
      },
    });
    const { status, body } = await trackPending(upload);
    return { ok: status >= 200 && status < 300, text: body };
  } catch {
    throw new Error(signal?.aborted ? UPLOAD_STOPPED : NETWORK_ERROR);
  } finally {
    clearInterval(stallTimer);
    signal?.removeEventListener('abort', abort);
  }
}
