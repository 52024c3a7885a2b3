import { useEffect, useEffectEvent, useRef } from 'react';
import { watchBroadcasts } from '../data/kit/broadcasts';
import { type Reel, ReelsRepository, type ReelsTab } from '../data/reels/reelsRepository';

interface UseLiveReelsOptions {
  tab: ReelsTab;
  hashtag: string | null;
  /** The first page of the list is loaded. */
  isRead: boolean;
  onArrive: (reel: Reel) => void;
}

/** Adds reels that are posted while the user watches, or were posted while the screen was hidden. */
export function useLiveReels({ tab, hashtag, isRead, onArrive }: UseLiveReelsOptions) {
  const ids = useRef<string[]>([]);
  const hasLeft = useRef(false);

  const insertNewReels = useEffectEvent(async () => {
    const newIds = ids.current.splice(0);
    if (tab === 'saved') return;
    // Missed reels are at the start of lists sorted by time; "trending" isn't.
    if (!newIds.length && tab === 'trending') return;
    const reels = await (newIds.length
      ? ReelsRepository.getReels(newIds)
      : ReelsRepository.getReelsFeed({ tab, hashtag }));
    for (const reel of [...(reels ?? [])].reverse()) onArrive(reel);
  });
  useEffect(() => {
    if (!isRead) return;
    if (hasLeft.current) void insertNewReels();
    hasLeft.current = false;
    return watchBroadcasts('reels', {
      kind: 'new',
      applyUpdate(postedIds: string[]) {
        ids.current.push(...postedIds);
        return !postedIds.length;
      },
      read: () => void insertNewReels(),
    });
  }, [isRead]);
  // Not above: that effect also ends when another tab is loaded, which needs no second request.
  useEffect(
    () => () => {
      hasLeft.current = true;
    },
    [],
  );
}
