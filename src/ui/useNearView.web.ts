import { useEffect, useRef, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { scrollerOf } from '../core/scrollerOf.web';

/**
 * Turns true once the view comes near the screen, and stays so; in a list also when it was passed unseen. Less than 0 ahead: once
 * it stands that far inside the screen.
 */
export function useNearView(ahead = 600, inList = false) {
  const ref = useRef<ViewInstance>(null);
  const [near, setNear] = useState(false);
  useEffect(() => {
    const box = ref.current as unknown as HTMLElement | null;
    if (near || !box) return;
    const watcher = new IntersectionObserver(
      (entries) => {
        // What lies above was passed already: it would push down what is read once it came back.
        const isPassed = ({
          boundingClientRect: { height, bottom },
          rootBounds,
        }: IntersectionObserverEntry) => inList && height > 0 && !!rootBounds && bottom <= rootBounds.top;
        if (entries.some((entry) => entry.isIntersecting || isPassed(entry))) setNear(true);
      },
      // The margin counts only around the box that scrolls.
      { root: scrollerOf(box), rootMargin: `${ahead}px 0px` },
    );
    watcher.observe(box);
    return () => watcher.disconnect();
  }, [near, ahead, inList]);
  return { ref, near };
}
