import { useEffect, useRef } from 'react';
import { createSessionGuard } from '../core/store/userSession';
import { flushEventViews, recordEventView } from '../data/events/eventViews';
import type { FeedRow } from './feedRows';

interface ViewableRow {
  /** Missing when the list has become shorter meanwhile. */
  item?: FeedRow;
}

/** A card counts as looked at once half of it and a little more was there for a moment. */
export const VIEWABILITY_CONFIG = { itemVisiblePercentThreshold: 55, minimumViewTime: 400 };

/** Notes for how long a signed-in viewer looks at each card. */
export function useDwellTime(userId: string | null, firstId: string | undefined) {
  const since = useRef(new Map<string, number>());

  const keepOnly = (inView: Set<string>) => {
    for (const [id, start] of since.current) {
      if (inView.has(id)) continue;
      since.current.delete(id);
      recordEventView(id, Date.now() - start);
    }
  };

  useEffect(() => {
    if (!userId) return;
    const isSame = createSessionGuard();
    return () => {
      if (!isSame()) return since.current.clear();
      keepOnly(new Set());
      void flushEventViews();
    };
  }, [userId]);

  // Another list took the place of the cards that were looked at.
  useEffect(() => () => keepOnly(new Set()), [firstId]);

  /** To be told all cards in view whenever others are. */
  return (viewableItems: ViewableRow[]) => {
    if (!userId) return;
    const inView = new Set(
      viewableItems.flatMap(({ item }) => (item && 'event' in item ? item.event.id : [])),
    );
    keepOnly(inView);
    for (const id of inView) if (!since.current.has(id)) since.current.set(id, Date.now());
  };
}
