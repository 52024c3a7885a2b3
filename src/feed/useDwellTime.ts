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
  const visibleSince = useRef(new Map<string, number>());

  const recordHiddenCards = (visibleIds: Set<string>) => {
    for (const [id, start] of visibleSince.current) {
      if (visibleIds.has(id)) continue;
      visibleSince.current.delete(id);
      recordEventView(id, Date.now() - start);
    }
  };

  useEffect(() => {
    if (!userId) return;
    const isSameSession = createSessionGuard();
    return () => {
      if (!isSameSession()) return visibleSince.current.clear();
      recordHiddenCards(new Set());
      void flushEventViews();
    };
  }, [userId]);

  // Another list is shown, so finish the running measurements.
  useEffect(() => () => recordHiddenCards(new Set()), [firstId]);

  /** Call with all visible cards whenever they change. */
  return (viewableItems: ViewableRow[]) => {
    if (!userId) return;
    const visibleIds = new Set(
      viewableItems.flatMap(({ item }) => (item && 'event' in item ? item.event.id : [])),
    );
    recordHiddenCards(visibleIds);
    for (const id of visibleIds) if (!visibleSince.current.has(id)) visibleSince.current.set(id, Date.now());
  };
}
