import { type RefObject, useEffect, useRef } from 'react';
import type { ScrollViewInstance } from 'react-native';

/**
 * Scrolls an open page to the top when the user navigates to it again. `navigatedAt` is the time of that
 * navigation.
 */
export function useScrollToTop(
  scroller: RefObject<Pick<ScrollViewInstance, 'scrollTo'> | null>,
  navigatedAt?: number,
) {
  const lastNavigatedAt = useRef(navigatedAt);
  useEffect(() => {
    // The effect also runs when a suspended page is restored. Its scroll position must not change then.
    if (!navigatedAt || navigatedAt === lastNavigatedAt.current) return;
    lastNavigatedAt.current = navigatedAt;
    scroller.current?.scrollTo({ y: 0, animated: false });
  }, [navigatedAt]);
}
