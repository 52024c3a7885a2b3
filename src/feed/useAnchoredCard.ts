import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import type { FeedFilter } from './feedFilter';
import { rowIndexOf } from './feedRows';
import type { Row } from './renderFeedRow';

/** Maximum time after signing in during which late changes are compensated. */
const MAX_ANCHOR_MS = 20_000;

/**
 * Keeps a card at the same screen position while the user signs in from it, although the list is replaced.
 * FlashList itself would anchor the first visible row, which may move far away. Ends when the user scrolls or
 * changes the filter.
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
    /** Returns the card's offset within the whole list. */
    const offsetOf = (eventId: string) => {
      const list = scroller.current;
      const position = list?.getLayout(rowIndexOf(list.props.data ?? [], eventId));
      return list && position ? list.getFirstItemOffset() + position.y : null;
    };
    const setAnchor = (eventId: string, offset: number) => {
      const position = offsetOf(eventId);
      anchor = position === null ? null : { eventId, top: position - offset };
    };
    return {
      hold(eventId: string) {
        setAnchor(eventId, scroller.current?.getAbsoluteLastScrollOffset() ?? 0);
      },
      release,
      /**
       * Follow scrolling by keyboard, scroll bar or screen reader too. Stop when the card leaves the
       * viewport.
       */
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        if (anchor) setAnchor(anchor.eventId, nativeEvent.contentOffset.y);
        if (anchor && Math.abs(anchor.top) > nativeEvent.layoutMeasurement.height) release();
      },
      /** Event handlers for the list. */
      listHandlers: {
        onCommitLayoutEffect() {
          const position = anchor && offsetOf(anchor.eventId);
          if (!anchor || position === null) release();
          else
            scroller.current?.scrollToOffset({ offset: Math.max(0, position - anchor.top), animated: false });
        },
        onScrollBeginDrag: release,
        // Browsers: these events indicate scrolling by the user.
        ...({ onTouchMove: release, onWheel: release } as object),
      },
    };
  });
  // Runs before the list renders with the new filter.
  useLayoutEffect(() => card.release, [card, filter]);
  useEffect(() => {
    if (!userId) return;
    const timer = setTimeout(card.release, MAX_ANCHOR_MS);
    return () => clearTimeout(timer);
  }, [card, userId]);
  return card;
}
