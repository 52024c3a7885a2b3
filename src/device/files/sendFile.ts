import type { File } from 'expo-file-system';
import { AppState } from 'react-native';
import { NO_LINE } from '../../core/backend/noLine';
import { waitFor } from '../../core/backend/patience';
import { KEPT_SECONDS, PATIENCE_MS, postFile, type Sending, type Sent, STOPPED } from './postFile';
import type { FileData } from './readFile';

export type { Sending } from './postFile';

/** How often it is looked whether anything moves. A phone that sleeps doesn't look, and has not waited. */
const LOOK_MS = 10_000;

const isOnPhone = (body: FileData['body']): body is File => 'upload' in body;

/** Posts a file to the storage, straight from the phone's disk: a long video never lies in memory. */
export async function sendFile(
  url: string,
  file: FileData,
  headers: Record<string, string>,
  { onProgress, signal }: Sending,
): Promise<Sent> {
  if (!isOnPhone(file.body)) return postFile(url, file, headers, { onProgress, signal });
  const stopping = new AbortController();
  const stop = () => stopping.abort();
  signal?.addEventListener('abort', stop);
  // An iPhone would wait for days until there is a line again.
  let waited = 0;
  const looking = setInterval(() => {
    waited += LOOK_MS;
    if (waited >= PATIENCE_MS) stop();
  }, LOOK_MS);
  try {
    if (signal?.aborted) stop();
    // What begins while the app is left, an iPhone may put off until there is Wi-Fi and a charger. A picture is out before the
    // app is halted, a video would begin anew.
    const isPicture = file.type.startsWith('image/');
    const sending = file.body.upload(url, {
      headers: { ...headers, 'content-type': file.type, 'cache-control': `max-age=${KEPT_SECONDS}` },
      signal: stopping.signal,
      sessionType: isPicture && AppState.currentState === 'background' ? 'foreground' : 'background',
      onProgress({ bytesSent, totalBytes }) {
        waited = 0;
        if (totalBytes > 0) onProgress?.(bytesSent / totalBytes);
      },
    });
    const { status, body } = await waitFor(sending);
    return { ok: status >= 200 && status < 300, text: body };
  } catch {
    throw new Error(signal?.aborted ? STOPPED : NO_LINE);
  } finally {
    clearInterval(looking);
    signal?.removeEventListener('abort', stop);
  }
}
