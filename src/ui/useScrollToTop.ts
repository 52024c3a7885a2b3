import { type RefObject, useEffect, useRef } from 'react';
import type { ScrollViewInstance } from 'react-native';

/** Whoever is led to the top of a page that stands open already finds it there. `cameAt`: when that last was. */
export function useScrollToTop(
  scroller: RefObject<Pick<ScrollViewInstance, 'scrollTo'> | null>,
  navigatedAt?: number,
) {
  const lastNavigatedAt = useRef(navigatedAt);
  useEffect(() => {
    // A page that has rested below others runs this anew, and keeps its place.
    if (!navigatedAt || navigatedAt === lastNavigatedAt.current) return;
    lastNavigatedAt.current = navigatedAt;
    scroller.current?.scrollTo({ y: 0, animated: false });
  }, [navigatedAt]);
}
