import { type RefObject, useEffect, useRef } from 'react';
import type { ScrollViewInstance } from 'react-native';

/** Whoever is led to the top of a page that stands open already finds it there. `cameAt`: when that last was. */
export function useLedToTop(
  scroller: RefObject<Pick<ScrollViewInstance, 'scrollTo'> | null>,
  cameAt?: number,
) {
  const known = useRef(cameAt);
  useEffect(() => {
    // A page that has rested below others runs this anew, and keeps its place.
    if (!cameAt || cameAt === known.current) return;
    known.current = cameAt;
    scroller.current?.scrollTo({ y: 0, animated: false });
  }, [cameAt]);
}
