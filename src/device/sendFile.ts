export interface Sending {
  /** How much has left, from 0 to 1. */
  onProgress?: (part: number) => void;
  /** Ends it in the middle. */
  signal?: AbortSignal;
}

interface Sent {
  ok: boolean;
  text: string;
}

/** Posts a file. Requests of the newer kind don't say how far they are. */
export const sendFile = (
  url: string,
  body: ArrayBuffer | FormData,
  headers: Record<string, string>,
  { onProgress, signal }: Sending,
) =>
  new Promise<Sent>((resolve, reject) => {
    if (signal?.aborted) return reject(new Error('Upload stopped.'));
    const request = new XMLHttpRequest();
    request.open('POST', url);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    const stop = () => request.abort();
    const end = () => signal?.removeEventListener('abort', stop);
    request.upload.onprogress = ({ loaded, total }) => total && onProgress?.(loaded / total);
    request.onload = () => {
      end();
      resolve({ ok: request.status >= 200 && request.status < 300, text: request.responseText });
    };
    request.onerror = request.ontimeout = () => {
      end();
      reject(new Error('The network is in trouble'));
    };
    request.onabort = () => {
      end();
      reject(new Error('Upload stopped.'));
    };
    signal?.addEventListener('abort', stop);
    request.send(body);
  });
