import { messageOf } from '../core/text/mask';
import { storeMedia } from '../data/kit/storeMedia';
import type { FormMediaItem } from './postForm';

interface UploadOptions {
  /** Receives the number of the current file, starting at 1, and its progress from 0 to 1. */
  onProgress: (fileNumber: number, progress: number) => void;
  onDone: (uri: string, result: { url: string } | { problem: string }) => void;
  /** Aborts all uploads when the form is closed. */
  signal: AbortSignal;
}

/** Uploads missing files one after the other. Failed items keep their error message and can be retried. */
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
    const onProgress = (progress: number) => options.onProgress(fileNumber, progress);
    onProgress(0);
    const result = await storeMedia('event', item, { onProgress, signal: options.signal }).then(
      (url) => ({ url, problem: undefined }),
      (error) => ({ problem: messageOf(error) }),
    );
    // Results needn't be returned: the next attempt recognizes finished uploads by their file.
    if (options.signal.aborted) return items;
    all.push({ ...item, ...result });
    options.onDone(item.uri, result);
  }
  return all;
}
