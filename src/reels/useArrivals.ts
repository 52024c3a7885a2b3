import { useEffect, useEffectEvent, useRef } from 'react';
import { watchNews } from '../data/kit/news';
import { type Reel, ReelsRepository, type ReelsTab } from '../data/reels/reelsRepository';

interface Options {
  tab: ReelsTab;
  hashtag: string | null;
  /** The list has its beginning. */
  isRead: boolean;
  onArrive: (reel: Reel) => void;
}

/** What is posted while somebody watches, and what was posted while the screen was hidden. */
export function useArrivals({ tab, hashtag, isRead, onArrive }: Options) {
  const ids = useRef<string[]>([]);
  const hasLeft = useRef(false);

  const arrive = useEffectEvent(async () => {
    const told = ids.current.splice(0);
    if (tab === 'saved') return;
    // What went by unheard is at the beginning of the list, if that goes by time.
    if (!told.length && tab === 'trending') return;
    const reels = await (told.length
      ? ReelsRepository.getReels(told)
      : ReelsRepository.getReelsFeed({ tab, hashtag }));
    for (const reel of [...(reels ?? [])].reverse()) onArrive(reel);
  });
  useEffect(() => {
    if (!isRead) return;
    if (hasLeft.current) void arrive();
    const end = watchNews('reels', {
      kind: 'new',
      take(news: string[]) {
        ids.current.push(...news);
        return !news.length;
      },
      read: () => void arrive(),
    });
    return () => {
      hasLeft.current = true;
      end();
    };
  }, [isRead]);
}
