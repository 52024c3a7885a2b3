import { useEffect, useRef } from 'react';
import { flushEventViews, recordEventView } from '../data/eventViews';
import type { CardEvent } from './card/props';

interface Seen {
  item: CardEvent;
  isViewable: boolean;
}

/** A card counts as looked at once half of it and a little more was there for a moment. */
export const LOOKED_AT = { itemVisiblePercentThreshold: 55, minimumViewTime: 400 };

/** Notes for how long a signed-in viewer looks at each card. */
export function useDwell(userId: string | null) {
  const since = useRef(new Map<string, number>());
  useEffect(() => {
    const started = since.current;
    if (!userId) return;
    return () => {
      for (const [id, start] of started) recordEventView(id, Date.now() - start);
      started.clear();
      void flushEventViews();
    };
  }, [userId]);

  return ({ changed }: { changed: Seen[] }) => {
    if (!userId) return;
    for (const { item, isViewable } of changed) {
      const start = since.current.get(item.id);
      if (isViewable) since.current.set(item.id, Date.now());
      else if (start) {
        since.current.delete(item.id);
        recordEventView(item.id, Date.now() - start);
      }
    }
  };
}
