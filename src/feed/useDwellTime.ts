import { useEffect, useRef } from 'react';
import { createSessionGuard } from '../core/store/userSession';
import { flushEventViews, recordEventView } from '../data/events/eventViews';
import type { FeedRow } from './feedRows';

interface ViewableRow {
  /** Undefined if the list has become shorter in the meantime. */
  item?: FeedRow;
}

/** A card counts as viewed if 55 % of it was visible for 400 ms. */
export const VIEWABILITY_CONFIG = { itemVisiblePercentThreshold: 55, minimumViewTime: 400 };

/** Records how long a signed-in user views each card. */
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

  // Another list is shown, so finish the running measurements.
  useEffect(() => () => keepOnly(new Set()), [firstId]);

  /** Call with all visible cards whenever they change. */
  return (viewableItems: ViewableRow[]) => {
    if (!userId) return;
    const inView = new Set(
      viewableItems.flatMap(({ item }) => (item && 'event' in item ? item.event.id : [])),
    );
    keepOnly(inView);
    for (const id of inView) if (!since.current.has(id)) since.current.set(id, Date.now());
  };
}
