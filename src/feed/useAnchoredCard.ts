import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import type { FeedFilter } from './feedFilter';
import { rowIndexOf } from './feedRows';
import type { Row } from './renderFeedRow';

/** So long after signing in a slow phone may still put the list in order; later news belongs in view. */
const MAX_ANCHOR_MS = 20_000;

/**
 * The card that a guest signs in for stays where they tapped it, however late the member's own events, order and strips
 * come: by itself the list goes with the first row in view, which may then stand far away. Whoever scrolls ends
 * it, and so does another filter.
 */
export function useAnchoredCard(
  scroller: RefObject<FlashListRef<Row> | null>,
  userId: string | null,
  filter: FeedFilter,
) {
  const [card] = useState(() => {
    let anchor: { eventId: string; top: number } | null = null;
    const release = () => {
      anchor = null;
    };
    /** How far down the whole list it stands. */
    const offsetOf = (eventId: string) => {
      const list = scroller.current;
      const position = list?.getLayout(rowIndexOf(list.props.data ?? [], eventId));
      return list && position ? list.getFirstItemOffset() + position.y : null;
    };
    const anchorAt = (eventId: string, offset: number) => {
      const position = offsetOf(eventId);
      anchor = position === null ? null : { eventId, top: position - offset };
    };
    return {
      hold(eventId: string) {
        anchorAt(eventId, scroller.current?.getAbsoluteLastScrollOffset() ?? 0);
      },
      letGo: release,
      /** Keys, a scroll bar and screen readers scroll too; out of sight it is held no more. */
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        if (anchor) anchorAt(anchor.eventId, nativeEvent.contentOffset.y);
        if (anchor && Math.abs(anchor.top) > nativeEvent.layoutMeasurement.height) release();
      },
      /** What the list tells. */
      listening: {
        onCommitLayoutEffect() {
          const position = anchor && offsetOf(anchor.eventId);
          if (!anchor || position === null) release();
          else
            scroller.current?.scrollToOffset({ offset: Math.max(0, position - anchor.top), animated: false });
        },
        onScrollBeginDrag: release,
        // The same in browsers.
        ...({ onTouchMove: release, onWheel: release } as object),
      },
    };
  });
  // Before the list is drawn with the new one.
  useLayoutEffect(() => card.letGo, [card, filter]);
  useEffect(() => {
    if (!userId) return;
    const timer = setTimeout(card.letGo, MAX_ANCHOR_MS);
    return () => clearTimeout(timer);
  }, [card, userId]);
  return card;
}
