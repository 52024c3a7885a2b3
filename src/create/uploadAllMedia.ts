import { secretText } from '../core/text/ids';
import { messageOf } from '../core/text/mask';
import { storageExtension } from '../core/text/mediaTypes';
import { uploadToStorage } from '../device/uploadToStorage';
import type { PickedItem } from './form';

async function upload(userId: string, { uri, name, mimeType, type }: PickedItem) {
  const ending = storageExtension(mimeType ?? (type === 'video' ? 'video/mp4' : null), name || uri);
  const path = `${userId}/events/${Date.now()}_${secretText(8)}.${ending}`;
  return uploadToStorage(uri, 'event-media', path, { mimeType });
}

interface Told {
  /** Which of them is on its way, from 1. */
  onNext: (place: number) => void;
  onDone: (uri: string, result: { url: string } | { problem: string }) => void;
  /** False once nobody waits for it any more. */
  isWanted: () => boolean;
}

/** Uploads what is not stored yet, one after the other; what fails keeps its reason and can be tried again. */
export async function uploadAllMedia(userId: string, items: PickedItem[], told: Told): Promise<PickedItem[]> {
  const all: PickedItem[] = [];
  for (const item of items) {
    if (item.url || !told.isWanted()) {
      all.push(item);
      continue;
    }
    told.onNext(all.length + 1);
    const result = await upload(userId, item).then(
      (url) => ({ url, problem: undefined }),
      (error) => ({ problem: messageOf(error) }),
    );
    all.push({ ...item, ...result });
    told.onDone(item.uri, result);
  }
  return all;
}
