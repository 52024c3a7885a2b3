import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isOver } from '../data/events/eventHours';
import { whenAwake } from '../device/awake';
import type { Row } from './drawRow';
import { rowOf } from './rows';

/** By then the list has been drawn without what is over. */
const DRAWN_MS = 100;

/**
 * What ended while the phone slept, or the feed lay behind another tab, leaves the list. It holds its place by the first
 * row in view, which may go too: the reader goes on at the first card that stands, not a day further down.
 */
export function useKeptPlace(scroller: RefObject<FlashListRef<Row> | null>, rows: Row[], isInCards: boolean) {
  const goOn = useEffectEvent((eventId: string, before: number, top: number) => {
    const index = rowOf(rows, eventId);
    if (index < 0 || index === before) return;
    void scroller.current?.scrollToIndex({ index, animated: false, viewOffset: -top });
  });
  const look = useEffectEvent(() => {
    const list = scroller.current;
    if (!list || !isInCards) return;
    const { startIndex } = list.computeVisibleIndices();
    const now = new Date();
    const index = rows.findIndex((row, at) => at >= startIndex && 'event' in row && !isOver(row.event, now));
    const row = rows[index];
    const place = list.getLayout(index);
    if (!row || !('event' in row) || !place) return;
    const top = list.getFirstItemOffset() + place.y - list.getAbsoluteLastScrollOffset();
    const { height } = list.getWindowSize();
    setTimeout(() => goOn(row.event.id, index, Math.min(top, height / 4)), DRAWN_MS);
  });
  useEffect(() => {
    look();
    return whenAwake(() => look());
  }, []);
}
