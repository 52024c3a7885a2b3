import { useState } from 'react';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { showToast } from '../../core/toast';
import { normalizeEvent } from '../../data/events/normalizeEvent';
import { readOwnEventMedia } from '../../data/events/ownEvents';
import { queryKey } from '../../data/kit/cacheKeys';
import { cachedRead } from '../../data/kit/queryCache';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { deleteReel, readOwnReels } from '../../data/reels/ownReels';
import type { ProfileSlotProps } from '../../shell/slots';
import { showConfirm } from '../../ui/overlay/prompts';
import { pictureOutbox } from '../edit/pictureOutbox';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { buildGalleryItems, type ProfileGalleryItem } from './galleryItems';

/** Maximum number of gallery items that the backend stores. */
const MAX_GALLERY_ITEMS = 500;

async function readReelsAndEvents(userId: string) {
  const [reels, events] = await Promise.all([readOwnReels(), readOwnEventMedia(userId)]);
  return reels && events && { reels, events: events.map((row) => normalizeEvent(row)) };
}

/** Items of the own gallery, with actions to add and delete them. */
export function useOwnGallery({ userId, refreshKey }: ProfileSlotProps) {
  const key = queryKey('own_list', userId, 'gallery');
  const changes = useCacheRevision(key);
  const { state, value, reload } = useRead(
    userId,
    () => cachedRead(`${key}:${refreshKey}`, () => readReelsAndEvents(userId)),
    `${refreshKey} ${changes}`,
  );
  const gallery = useOwnProfileRow()?.profile_gallery;
  const [initialGallery, setInitialGallery] = useState(gallery);
  if (gallery && !initialGallery) setInitialGallery(gallery);
  const [hidden, setHidden] = useState<ReadonlySet<string>>(new Set());
  const change = useOptimisticWrite();

  const items = buildGalleryItems({ gallery, initialGallery, ...value }).filter(
    ({ url }) => !hidden.has(url),
  );

  /**
   * Deletes an item after a confirmation and returns whether the user confirmed. The item reappears if the
   * request fails.
   */
  const remove = async ({ url, isVideo, source, id }: ProfileGalleryItem) => {
    const isConfirmed = await showConfirm({
      title: 'Delete',
      message: `Delete this ${isVideo ? 'video' : 'photo'} permanently?`,
      action: 'Delete',
      danger: true,
    });
    if (!isConfirmed) return false;
    void change({
      key: url,
      apply: () => setHidden((now) => new Set(now).add(url)),
      undo: () => setHidden((now) => new Set([...now].filter((hiddenUrl) => hiddenUrl !== url))),
      write: () => (source === 'reel' && id ? deleteReel(id) : pictureOutbox.remove(userId, url)),
      message: `This ${isVideo ? 'video' : 'photo'} could not be deleted. Try again.`,
    });
    return true;
  };

  const add = () => {
    if (gallery && gallery.length >= MAX_GALLERY_ITEMS)
      showToast('Your gallery is full. Delete a photo first.', 'warning');
    else void pictureOutbox.pick('gallery', userId);
  };

  return { state, items, reload, add, remove };
}
