import { NO_LINE } from '../../core/backend/noLine';
import type { FileData } from './readFile';

export interface Sending {
  /** How much has left, from 0 to 1. */
  onProgress?: (part: number) => void;
  /** Ends it in the middle. */
  signal?: AbortSignal;
}

export interface Sent {
  ok: boolean;
  text: string;
}

export const STOPPED = 'Upload stopped.';
/** For how long whoever fetched a file may keep it. */
export const KEPT_SECONDS = 365 * 86_400;
/** A line on which nothing moves for so long is dead. */
export const PATIENCE_MS = 60_000;

function contentOf({ body, type }: FileData): [ArrayBuffer | FormData, Record<string, string>] {
  if (body instanceof ArrayBuffer)
    return [body, { 'content-type': type, 'cache-control': `max-age=${KEPT_SECONDS}` }];
  const form = new FormData();
  form.append('cacheControl', String(KEPT_SECONDS));
  form.append('', body.slice(0, body.size, type));
  return [form, {}];
}

/** Posts a file. Requests of the newer kind don't say how far they are. */
export const postFile = (
  url: string,
  file: FileData,
  headers: Record<string, string>,
  { onProgress, signal }: Sending,
) =>
  new Promise<Sent>((resolve, reject) => {
    if (signal?.aborted) return reject(new Error(STOPPED));
    const [content, about] = contentOf(file);
    const request = new XMLHttpRequest();
    request.open('POST', url);
    for (const [name, value] of Object.entries({ ...headers, ...about }))
      request.setRequestHeader(name, value);
    const stop = () => request.abort();
    let patience = setTimeout(stop, PATIENCE_MS);
    const end = () => {
      clearTimeout(patience);
      signal?.removeEventListener('abort', stop);
    };
    request.upload.onprogress = ({ loaded, total }) => {
      clearTimeout(patience);
      patience = setTimeout(stop, PATIENCE_MS);
      if (total) onProgress?.(loaded / total);
    };
    request.onload = () => {
      end();
      resolve({ ok: request.status >= 200 && request.status < 300, text: request.responseText });
    };
    request.onerror = () => {
      end();
      reject(new Error(NO_LINE));
    };
    request.onabort = () => {
      end();
      reject(new Error(signal?.aborted ? STOPPED : NO_LINE));
    };
    signal?.addEventListener('abort', stop);
    request.send(content);
  });
