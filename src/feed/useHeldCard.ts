import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import type { Row } from './drawRow';
import type { FeedFilter } from './filter';
import { rowOf } from './rows';

/** So long after signing in a slow phone may still put the list in order; later news belongs in view. */
const SETTLES_MS = 20_000;

/**
 * The card that a guest signs in for stays where they tapped it, however late the member's own events, order and strips
 * come: by itself the list goes with the first row in view, which may then stand far away. Whoever scrolls ends
 * it, and so does another filter.
 */
export function useHeldCard(
  scroller: RefObject<FlashListRef<Row> | null>,
  userId: string | null,
  filter: FeedFilter,
) {
  const [card] = useState(() => {
    let held: { eventId: string; top: number } | null = null;
    const letGo = () => {
      held = null;
    };
    /** How far down the whole list it stands. */
    const placeOf = (eventId: string) => {
      const list = scroller.current;
      const place = list?.getLayout(rowOf(list.props.data ?? [], eventId));
      return list && place ? list.getFirstItemOffset() + place.y : null;
    };
    const holdAt = (eventId: string, offset: number) => {
      const place = placeOf(eventId);
      held = place === null ? null : { eventId, top: place - offset };
    };
    return {
      hold(eventId: string) {
        holdAt(eventId, scroller.current?.getAbsoluteLastScrollOffset() ?? 0);
      },
      letGo,
      /** Keys, a scroll bar and screen readers scroll too; out of sight it is held no more. */
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        if (held) holdAt(held.eventId, nativeEvent.contentOffset.y);
        if (held && Math.abs(held.top) > nativeEvent.layoutMeasurement.height) letGo();
      },
      /** What the list tells. */
      listening: {
        onCommitLayoutEffect() {
          const place = held && placeOf(held.eventId);
          if (!held || place === null) letGo();
          else scroller.current?.scrollToOffset({ offset: Math.max(0, place - held.top), animated: false });
        },
        onScrollBeginDrag: letGo,
        // The same in browsers.
        ...({ onTouchMove: letGo, onWheel: letGo } as object),
      },
    };
  });
  // Before the list is drawn with the new one.
  useLayoutEffect(() => card.letGo, [card, filter]);
  useEffect(() => {
    if (!userId) return;
    const timer = setTimeout(card.letGo, SETTLES_MS);
    return () => clearTimeout(timer);
  }, [card, userId]);
  return card;
}
