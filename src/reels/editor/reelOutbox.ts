import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { onSignOut } from '../../core/store/userSession';
import { showToast } from '../../core/toast';
import { invalidate } from '../../data/kit/invalidate';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { removeMedia, storeMedia } from '../../data/kit/storeMedia';
import type { UnsentEntry } from '../../data/kit/unsentStore';
import { isReelStored, storeReel } from '../../data/reels/newReel';
import { extractVideoFrames } from '../../device/video/videoFrames';
import { isVideo, type ReelForm, toReelInput } from './reelForm';

/** An unsent reel with its form values, so that a failed post can be edited and retried. */
export type UnsentReel = UnsentEntry<{ form: ReelForm }>;

/** More than a phone needs for a temporary cover. */
const MAX_COVER_HEIGHT = 1280;

const coverUrls = new Map<string, string>();
onSignOut(() => coverUrls.clear());

/** Uploads the video's first frame, shown until the video plays and in tiles. Returns its URL, or null. */
async function uploadCover({ id, localUri }: UnsentReel) {
  const cachedUrl = coverUrls.get(id);
  if (cachedUrl) return cachedUrl;
  const [uri] = localUri ? await extractVideoFrames(localUri, [0], MAX_COVER_HEIGHT) : [];
  const url =
    uri && (await storeMedia('reel', { uri, type: 'image', mimeType: 'image/jpeg' }).catch(() => ''));
  if (url) coverUrls.set(id, url);
  return url || null;
}

const outbox = createOutbox<{ form: ReelForm }, true>({
  name: 'reel',
  media: () => 'reel',
  async deliver(entry) {
    // Wait until the server has confirmed ghost mode: posting first would reveal the user's name and event.
    if (await pendingPrivacyChange.isPending(entry.userId)) throw new Error(NO_CONNECTION);
    const isVideoFile = isVideo(entry.file);
    const files = { media_url: entry.url!, thumbnail_url: isVideoFile ? await uploadCover(entry) : null };
    await storeReel(entry.id, entry.userId, { ...toReelInput(entry.form, isVideoFile), ...files });
    return true;
  },
  async find({ id }) {
    const isStored = await isReelStored(id);
    return isStored === false ? null : isStored;
  },
  onRefused: ({ reason = '' }) =>
    showToast(reason.startsWith('Upload failed') ? reason : `Upload failed: ${reason}`, 'error'),
});
outbox.onStored((_, { id }) => {
  coverUrls.delete(id);
  invalidate('reel');
  showToast('Reel posted! 🎬', 'success');
});

export const reelOutbox = {
  ...outbox,

  /** Cancels a reel and deletes its files; returns false if it was already posted. */
  async stop(id: string): Promise<boolean> {
    const entry = await outbox.withdraw(id);
    for (const url of [entry?.url, coverUrls.get(id)]) if (entry && url) void removeMedia(url);
    coverUrls.delete(id);
    return !!entry;
  },
};
