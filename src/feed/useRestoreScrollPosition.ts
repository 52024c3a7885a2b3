import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isOver } from '../data/events/eventHours';
import { onResume } from '../device/onResume';
import { rowIndexOf } from './feedRows';
import type { Row } from './renderFeedRow';

/** Time until the list has rendered without the past events. */
const RENDER_DELAY_MS = 100;

/**
 * Restores the scroll position after past events were removed from the list, as after a night in the
 * background. FlashList anchors the first visible row, which may be gone. Scroll to the next remaining card
 * instead.
 */
export function useRestoreScrollPosition(
  scroller: RefObject<FlashListRef<Row> | null>,
  rows: Row[],
  isBelowHeader: boolean,
) {
  const scrollToEvent = useEffectEvent((eventId: string, previousIndex: number, top: number) => {
    const index = rowIndexOf(rows, eventId);
    if (index < 0 || index === previousIndex) return;
    void scroller.current?.scrollToIndex({ index, animated: false, viewOffset: -top });
  });
  const checkPosition = useEffectEvent(() => {
    const list = scroller.current;
    if (!list || !isBelowHeader) return;
    const { startIndex } = list.computeVisibleIndices();
    const now = new Date();
    const index = rows.findIndex(
      (row, index) => index >= startIndex && 'event' in row && !isOver(row.event, now),
    );
    const row = rows[index];
    const rowLayout = list.getLayout(index);
    if (!row || !('event' in row) || !rowLayout) return;
    const top = list.getFirstItemOffset() + rowLayout.y - list.getAbsoluteLastScrollOffset();
    const { height } = list.getWindowSize();
    setTimeout(() => scrollToEvent(row.event.id, index, Math.min(top, height / 4)), RENDER_DELAY_MS);
  });
  useEffect(() => {
    checkPosition();
    return onResume(() => checkPosition());
  }, []);
}
