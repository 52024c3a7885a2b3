/*
 * Derives four flags from the list's offset, so that its surroundings render when a flag flips and
 * not on every scroll event. The offset itself stays in a ref, which onScroll moves and beginAtTop
 * clears along with the flags. The list is read only for the height of its header.
 */
import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useRef, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { noteScroll } from '../core/whenIdle';
import type { Row } from './drawRow';
import { BAR } from './feedSpace';

const FAR_DOWN = 600;
const JITTER = 12;
const AT_TOP = {
  isAtTop: true,
  isFarDown: false,
  /** On the way down. */
  isReading: false,
  /** Past the header. */
  isInCards: false,
};
const KEYS = Object.keys(AT_TOP) as (keyof typeof AT_TOP)[];

/** How far down the feed is, as far as anything around its list depends on it. */
export function useScrolled(list: RefObject<FlashListRef<Row> | null>) {
  const [scrolled, setScrolled] = useState(AT_TOP);
  const lastY = useRef(0);
  return {
    scrolled,
    onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
      noteScroll();
      const { y } = nativeEvent.contentOffset;
      const moved = y - lastY.current;
      if (Math.abs(moved) < JITTER && y > 0) return;
      lastY.current = y;
      const next = {
        isAtTop: y <= JITTER,
        isFarDown: y > FAR_DOWN,
        isReading: moved > 0 && y > BAR,
        isInCards: y > (list.current?.getFirstItemOffset() ?? 0),
      };
      // A new object would cause a render even with equal values.
      if (KEYS.some((key) => next[key] !== scrolled[key])) setScrolled(next);
    },
    beginAtTop() {
      // Otherwise an offset of 100 after one of 900 would count as moving up.
      lastY.current = 0;
      setScrolled(AT_TOP);
    },
  };
}
