import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { onSignOut } from '../../core/store/userSession';
import { showToast } from '../../core/toast';
import { invalidate } from '../../data/kit/invalidate';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { removeMedia, storeMedia } from '../../data/kit/storeMedia';
import type { Unsent } from '../../data/kit/unsentStore';
import { isReelStored, storeReel } from '../../data/reels/newReel';
import { extractVideoFrames } from '../../device/video/videoFrames';
import { isVideo, type ReelForm, toReelInput } from './reelForm';

/** A reel on its way, with all that was said of it: if it can't be posted, nobody starts again. */
export type UnsentReel = Unsent<{ form: ReelForm }>;

/** More than a phone shows of what stands there for a moment. */
const MAX_COVER_HEIGHT = 1280;

/** Addresses of first pictures, by reel. */
const coverUrls = new Map<string, string>();
onSignOut(() => coverUrls.clear());

/** Until the video runs, and wherever reels are tiles. */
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
    // It would name them, and the event where they are, in front of the word that hides them.
    if (await pendingPrivacyChange.isPending(entry.userId)) throw new Error(NO_CONNECTION);
    const isFilm = isVideo(entry.file);
    const files = { media_url: entry.url!, thumbnail_url: isFilm ? await uploadCover(entry) : null };
    await storeReel(entry.id, entry.userId, { ...toReelInput(entry.form, isFilm), ...files });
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

  /** Takes it back, with its files; false when it was posted meanwhile. */
  async stop(id: string): Promise<boolean> {
    const entry = await outbox.take(id);
    for (const url of [entry?.url, coverUrls.get(id)]) if (entry && url) void removeMedia(url);
    coverUrls.delete(id);
    return !!entry;
  },
};
