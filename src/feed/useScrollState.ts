/*
 * Turns raw scroll offsets into four flags held in React state. onScroll measures from the last
 * accepted offset in lastY and sets state only when a flag flips. resetScrollState puts the ref
 * and the flags back to the top together.
 */
import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useRef, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { markScroll } from '../core/whenIdle';
import { FEED_BAR_HEIGHT } from './feedColumnLayout';
import type { Row } from './renderFeedRow';

const FAR_DOWN_OFFSET = 600;
const MIN_SCROLL_DISTANCE = 12;
const SCROLL_STATE_AT_TOP = {
  isAtTop: true,
  isFarDown: false,
  isScrollingDown: false,
  /** True if the list has scrolled past its header. */
  isInCards: false,
};
const SCROLL_STATE_KEYS = Object.keys(SCROLL_STATE_AT_TOP) as (keyof typeof SCROLL_STATE_AT_TOP)[];

/** Returns the parts of the scroll state that other components depend on. */
export function useScrollState(list: RefObject<FlashListRef<Row> | null>) {
  const [scrolled, setScrolled] = useState(SCROLL_STATE_AT_TOP);
  const lastY = useRef(0);
  return {
    scrolled,
    onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
      markScroll();
      const { y } = nativeEvent.contentOffset;
      const distance = y - lastY.current;
      // Ignored moves leave lastY alone, so a slow scroll adds up: from 100, offsets 105 and 110
      // are dropped and 115 counts with a distance of 15. Offsets of 0 or less skip this test, so
      // a short last step to the top still registers.
      if (Math.abs(distance) < MIN_SCROLL_DISTANCE && y > 0) return;
      lastY.current = y;
      const next = {
        isAtTop: y <= MIN_SCROLL_DISTANCE,
        isFarDown: y > FAR_DOWN_OFFSET,
        isScrollingDown: distance > 0 && y > FEED_BAR_HEIGHT,
        isInCards: y > (list.current?.getFirstItemOffset() ?? 0),
      };
      if (SCROLL_STATE_KEYS.some((key) => next[key] !== scrolled[key])) setScrolled(next);
    },
    resetScrollState() {
      lastY.current = 0;
      setScrolled(SCROLL_STATE_AT_TOP);
    },
  };
}
