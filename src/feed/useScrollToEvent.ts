import type { FlashListRef } from '@shopify/flash-list';
import type { RefObject } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { cardStateStore } from './cardStateStore';
import { rowIndexOf } from './feedRows';
import type { Row } from './renderFeedRow';

const HIGHLIGHT_MS = 3000;

/** Leads the reader to an event's card and points at it. It stands `below` the view's upper edge, in parts of its height. */
export function useScrollToEvent(
  scroller: RefObject<FlashListRef<Row> | null>,
  rows: Row[],
  height: number,
  /** For a tile of the grid, and for what a filter left out. */
  open: (eventId: string) => void,
) {
  const start = useLatest();
  return (eventId: string, below = 0) => {
    const index = rowIndexOf(rows, eventId);
    if (index < 0) return open(eventId);
    cardStateStore.change(eventId, { isHighlighted: true });
    setTimeout(() => cardStateStore.change(eventId, { isHighlighted: false }), HIGHLIGHT_MS);
    const viewOffset = -below * height;
    const isLatest = start();
    const scroll = (animated: boolean) => scroller.current?.scrollToIndex({ index, animated, viewOffset });
    // What it passed on the way has its real height only now.
    void scroll(true)?.then(() => {
      if (isLatest()) void scroll(false);
    });
  };
}
