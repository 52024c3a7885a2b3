import { hiding } from '../../core/store/hiding';
import { forgetWithPerson } from '../../core/store/personal';
import { tell } from '../../core/tell';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { outdated } from '../../data/kit/outdated';
import { removeMedia, storeMedia } from '../../data/kit/storeMedia';
import type { Unsent } from '../../data/kit/unsent';
import { isReelStored, storeReel } from '../../data/reels/newReel';
import { videoFrames } from '../../device/video/videoFrames';
import { isVideo, type ReelForm, reelOf } from './form';

/** A reel on its way, with all that was said of it: if it can't be posted, nobody starts again. */
export type UnsentReel = Unsent<{ form: ReelForm }>;

/** More than a phone shows of what stands there for a moment. */
const COVER_HEIGHT = 1280;

/** Addresses of first pictures, by reel. */
const covers = new Map<string, string>();
forgetWithPerson(() => covers.clear());

/** Until the video runs, and wherever reels are tiles. */
async function coverOf({ id, localUri }: UnsentReel) {
  const known = covers.get(id);
  if (known) return known;
  const [uri] = localUri ? await videoFrames(localUri, [0], COVER_HEIGHT) : [];
  const url =
    uri && (await storeMedia('reel', { uri, type: 'image', mimeType: 'image/jpeg' }).catch(() => ''));
  if (url) covers.set(id, url);
  return url || null;
}

const outbox = createOutbox<{ form: ReelForm }, true>({
  name: 'reel',
  media: () => 'reel',
  async deliver(entry) {
    // It would name them, and the event where they are, in front of the word that hides them.
    if (await hiding.isDue(entry.userId)) throw new Error(NO_CONNECTION);
    const isFilm = isVideo(entry.file);
    const files = { media_url: entry.url!, thumbnail_url: isFilm ? await coverOf(entry) : null };
    await storeReel(entry.id, entry.userId, { ...reelOf(entry.form, isFilm), ...files });
    return true;
  },
  async find({ id }) {
    const isStored = await isReelStored(id);
    return isStored === false ? null : isStored;
  },
  onRefused: ({ reason = '' }) =>
    tell(reason.startsWith('Upload failed') ? reason : `Upload failed: ${reason}`, 'error'),
});
outbox.onStored((_, { id }) => {
  covers.delete(id);
  outdated('reel');
  tell('Reel posted! 🎬', 'success');
});

export const newReels = {
  ...outbox,

  /** Takes it back, with its files; false when it was posted meanwhile. */
  async stop(id: string): Promise<boolean> {
    const entry = await outbox.take(id);
    for (const url of [entry?.url, covers.get(id)]) if (entry && url) void removeMedia(url);
    covers.delete(id);
    return !!entry;
  },
};
