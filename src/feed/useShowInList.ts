import type { FlashListRef } from '@shopify/flash-list';
import type { RefObject } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { cardState } from './cardState';
import type { Row } from './drawRow';
import { rowOf } from './rows';

const POINTED_AT_MS = 3000;

/** Leads the reader to an event's card and points at it. It stands `below` the view's upper edge, in parts of its height. */
export function useShowInList(
  scroller: RefObject<FlashListRef<Row> | null>,
  rows: Row[],
  height: number,
  /** For a tile of the grid, and for what a filter left out. */
  open: (eventId: string) => void,
) {
  const start = useLatest();
  return (eventId: string, below = 0) => {
    const index = rowOf(rows, eventId);
    if (index < 0) return open(eventId);
    cardState.change(eventId, { isHighlighted: true });
    setTimeout(() => cardState.change(eventId, { isHighlighted: false }), POINTED_AT_MS);
    const viewOffset = -below * height;
    const isLatest = start();
    const scroll = (animated: boolean) => scroller.current?.scrollToIndex({ index, animated, viewOffset });
    // What it passed on the way has its real height only now.
    void scroll(true)?.then(() => {
      if (isLatest()) void scroll(false);
    });
  };
}
