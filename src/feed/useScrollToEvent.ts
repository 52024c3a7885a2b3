import type { FlashListRef } from '@shopify/flash-list';
import type { RefObject } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { cardStateStore } from './cardStateStore';
import { rowIndexOf } from './feedRows';
import type { Row } from './renderFeedRow';

const HIGHLIGHT_MS = 3000;

/**
 * Scrolls to an event's card and highlights it. `topFraction` is the distance from the top as a share of the
 * height.
 */
export function useScrollToEvent(
  scroller: RefObject<FlashListRef<Row> | null>,
  rows: Row[],
  height: number,
  /** Used if the event has no card, as in the grid or when it is filtered out. */
  open: (eventId: string) => void,
) {
  const start = useLatest();
  return (eventId: string, topFraction = 0) => {
    const index = rowIndexOf(rows, eventId);
    if (index < 0) return open(eventId);
    cardStateStore.change(eventId, { isHighlighted: true });
    setTimeout(() => cardStateStore.change(eventId, { isHighlighted: false }), HIGHLIGHT_MS);
    const viewOffset = -topFraction * height;
    const isLatest = start();
    const scroll = (animated: boolean) => scroller.current?.scrollToIndex({ index, animated, viewOffset });
    // Scroll again: rows have their real height only after they were rendered.
    void scroll(true)?.then(() => {
      if (isLatest()) void scroll(false);
    });
  };
}
