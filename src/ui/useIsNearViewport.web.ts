import { useEffect, useRef, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { closestScroller } from '../core/closestScroller.web';

/**
 * Turns true once the view comes near the screen, and stays so; in a list also when it was passed unseen. Less than 0 ahead: once
 * it stands that far inside the screen.
 */
export function useIsNearViewport(margin = 600, inList = false) {
  const ref = useRef<ViewInstance>(null);
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    const box = ref.current as unknown as HTMLElement | null;
    if (isNear || !box) return;
    const watcher = new IntersectionObserver(
      (entries) => {
        // What lies above was passed already: it would push down what is read once it came back.
        const isPassed = ({
          boundingClientRect: { height, bottom },
          rootBounds,
        }: IntersectionObserverEntry) => inList && height > 0 && !!rootBounds && bottom <= rootBounds.top;
        if (entries.some((entry) => entry.isIntersecting || isPassed(entry))) setIsNear(true);
      },
      // The margin counts only around the box that scrolls.
      { root: closestScroller(box), rootMargin: `${margin}px 0px` },
    );
    watcher.observe(box);
    return () => watcher.disconnect();
  }, [isNear, margin, inList]);
  return { ref, near: isNear };
}
