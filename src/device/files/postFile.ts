/*
 * Sends one file in a POST request and resolves with the response text, whatever the HTTP status;
 * it rejects only when no response arrives. A stall timer and the caller's signal both end in the
 * request's abort, and each way of finishing clears the timer and the listener.
 */
import { NETWORK_ERROR } from '../../core/backend/networkError';
import type { FileData } from './readFile';

export interface UploadOptions {
  /** Called with the uploaded share, from 0 to 1. */
  onProgress?: (progress: number) => void;
  signal?: AbortSignal;
}

export interface UploadResponse {
  ok: boolean;
  text: string;
}

export const UPLOAD_STOPPED = 'Upload stopped.';
/** Maximum time that clients may cache an uploaded file. */
export const CACHE_MAX_AGE_SECONDS = 365 * 86_400;
/** Aborts the upload if no bytes are sent for this long. */
export const UPLOAD_STALL_TIMEOUT_MS = 60_000;

function requestBodyOf({ body, type }: FileData): [ArrayBuffer | FormData, Record<string, string>] {
  // A buffer is sent raw, described by headers. A `Blob` goes into a form without a content type
  // header, because `XMLHttpRequest` must set that itself to include the form's boundary.
  if (body instanceof ArrayBuffer)
    return [body, { 'content-type': type, 'cache-control': `max-age=${CACHE_MAX_AGE_SECONDS}` }];
  const form = new FormData();
  form.append('cacheControl', String(CACHE_MAX_AGE_SECONDS));
  // Slicing the whole blob keeps its bytes but labels them with the given type.
  form.append('', body.slice(0, body.size, type));
  return [form, {}];
}

/** Uploads a file with `XMLHttpRequest`, because `fetch` doesn't report upload progress. */
export const postFile = (
  url: string,
  file: FileData,
  headers: Record<string, string>,
  { onProgress, signal }: UploadOptions,
) =>
  new Promise<UploadResponse>((resolve, reject) => {
    // A signal that is already aborted fires no further event, so the listener below would miss
    // it.
    if (signal?.aborted) return reject(new Error(UPLOAD_STOPPED));
    const [content, contentHeaders] = requestBodyOf(file);
    const request = new XMLHttpRequest();
    request.open('POST', url);
    for (const [name, value] of Object.entries({ ...headers, ...contentHeaders }))
      request.setRequestHeader(name, value);
    const abort = () => request.abort();
    let stallTimer = setTimeout(abort, UPLOAD_STALL_TIMEOUT_MS);
    const cleanUp = () => {
      clearTimeout(stallTimer);
      signal?.removeEventListener('abort', abort);
    };
    request.upload.onprogress = ({ loaded, total }) => {
      clearTimeout(stallTimer);
      stallTimer = setTimeout(abort, UPLOAD_STALL_TIMEOUT_MS);
      // `total` is 0 when the length is unknown, and dividing by it would give no usable share.
      if (total) onProgress?.(loaded / total);
    };
    request.onload = () => {
      cleanUp();
      resolve({ ok: request.status >= 200 && request.status < 300, text: request.responseText });
    };
    request.onerror = () => {
      cleanUp();
      reject(new Error(NETWORK_ERROR));
    };
    request.onabort = () => {
      cleanUp();
      // Both kinds of abort arrive here; only the caller's signal tells a deliberate stop from a
      // stall.
      reject(new Error(signal?.aborted ? UPLOAD_STOPPED : NETWORK_ERROR));
    };
    signal?.addEventListener('abort', abort);
    request.send(content);
  });
