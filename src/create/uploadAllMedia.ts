import { messageOf } from '../core/text/mask';
import { storeMedia } from '../data/kit/storeMedia';
import type { FormMediaItem } from './postForm';

interface UploadOptions {
  /** Which of them is on its way, from 1, and how much of it has left, from 0 to 1. */
  onProgress: (place: number, part: number) => void;
  onDone: (uri: string, result: { url: string } | { problem: string }) => void;
  /** Ends all of it when nobody waits any more. */
  signal: AbortSignal;
}

/** Uploads what is not stored yet, one after the other; what fails keeps its reason and can be tried again. */
export async function uploadAllMedia(
  items: FormMediaItem[],
  options: UploadOptions,
): Promise<FormMediaItem[]> {
  const all: FormMediaItem[] = [];
  for (const item of items) {
    if (item.url) {
      all.push(item);
      continue;
    }
    const fileNumber = all.length + 1;
    const onProgress = (part: number) => options.onProgress(fileNumber, part);
    onProgress(0);
    const result = await storeMedia('event', item, { onProgress, signal: options.signal }).then(
      (url) => ({ url, problem: undefined }),
      (error) => ({ problem: messageOf(error) }),
    );
    // What has arrived is known by its file the next time.
    if (options.signal.aborted) return items;
    all.push({ ...item, ...result });
    options.onDone(item.uri, result);
  }
  return all;
}
