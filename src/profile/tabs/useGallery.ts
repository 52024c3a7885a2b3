import { useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { tell } from '../../core/tell';
import { normalizeEvent } from '../../data/events/normalizeEvent';
import { readOwnEventMedia } from '../../data/events/ownEvents';
import { keyOf } from '../../data/kit/cacheKeys';
import { cachedRead } from '../../data/kit/queryCache';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { deleteReel, readOwnReels } from '../../data/reels/ownReels';
import type { OwnSection } from '../../shell/slots';
import { confirm } from '../../ui/overlay/ask';
import { ownPictures } from '../edit/ownPictures';
import { useOwnRow } from '../page/useOwnRow';
import { type GalleryItem, galleryItems } from './galleryItems';

/** The backend stores no more. */
const MOST = 500;

async function readShown(userId: string) {
  const [reels, events] = await Promise.all([readOwnReels(), readOwnEventMedia(userId)]);
  return reels && events && { reels, events: events.map((row) => normalizeEvent(row)) };
}

/** Everything the person has shown, and the way to delete it. */
export function useGallery({ userId, turn }: OwnSection) {
  const key = keyOf('own_list', userId, 'gallery');
  const changes = useOutdated(key);
  const { state, value, reload } = useRead(
    userId,
    () => cachedRead(`${key}:${turn}`, () => readShown(userId)),
    `${turn} ${changes}`,
  );
  const gallery = useOwnRow()?.profile_gallery;
  const [atFirst, setAtFirst] = useState(gallery);
  if (gallery && !atFirst) setAtFirst(gallery);
  const [hidden, setHidden] = useState<ReadonlySet<string>>(new Set());
  const change = useOptimistic();

  const items = galleryItems({ gallery, atFirst, ...value }).filter(({ url }) => !hidden.has(url));

  /** Answers whether the person was sure; it goes at once, and comes back to its place if it could not be deleted. */
  const remove = async ({ url, isVideo, source, id }: GalleryItem) => {
    const isSure = await confirm({
      title: 'Delete',
      message: `Delete this ${isVideo ? 'video' : 'photo'} permanently?`,
      action: 'Delete',
      danger: true,
    });
    if (!isSure) return false;
    void change({
      key: url,
      apply: () => setHidden((now) => new Set(now).add(url)),
      undo: () => setHidden((now) => new Set([...now].filter((one) => one !== url))),
      write: () => (source === 'reel' && id ? deleteReel(id) : ownPictures.remove(userId, url)),
      message: `This ${isVideo ? 'video' : 'photo'} could not be deleted. Try again.`,
    });
    return true;
  };

  const add = () => {
    if (gallery && gallery.length >= MOST) tell('Your gallery is full. Delete a photo first.', 'warning');
    else void ownPictures.pick('gallery', userId);
  };

  return { state, items, reload, add, remove };
}
