import { secretText } from '../core/text/ids';
import { messageOf } from '../core/text/mask';
import { storageExtension } from '../core/text/mediaTypes';
import type { Sending } from '../device/sendFile';
import { uploadToStorage } from '../device/uploadToStorage';
import type { PickedItem } from './form';

async function upload(userId: string, { uri, name, mimeType, type }: PickedItem, sending: Sending) {
  const ending = storageExtension(mimeType ?? (type === 'video' ? 'video/mp4' : null), name || uri);
  const path = `${userId}/events/${Date.now()}_${secretText(8)}.${ending}`;
  return uploadToStorage(uri, 'event-media', path, { mimeType, ...sending });
}

interface Told {
  /** Which of them is on its way, from 1, and how much of it has left, from 0 to 1. */
  onProgress: (place: number, part: number) => void;
  onDone: (uri: string, result: { url: string } | { problem: string }) => void;
  /** Ends all of it when nobody waits any more. */
  signal: AbortSignal;
}

/** Uploads what is not stored yet, one after the other; what fails keeps its reason and can be tried again. */
export async function uploadAllMedia(userId: string, items: PickedItem[], told: Told): Promise<PickedItem[]> {
  const all: PickedItem[] = [];
  for (const item of items) {
    if (item.url) {
      all.push(item);
      continue;
    }
    const place = all.length + 1;
    const onProgress = (part: number) => told.onProgress(place, part);
    onProgress(0);
    const result = await upload(userId, item, { onProgress, signal: told.signal }).then(
      (url) => ({ url, problem: undefined }),
      (error) => ({ problem: messageOf(error) }),
    );
    // What has arrived is known by its file the next time.
    if (told.signal.aborted) return items;
    all.push({ ...item, ...result });
    told.onDone(item.uri, result);
  }
  return all;
}
