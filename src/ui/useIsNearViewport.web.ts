import { useEffect, useRef, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { closestScroller } from '../core/closestScroller.web';

/**
 * Returns true once the view is near the viewport. With `inList`, also after it was scrolled past. A negative
 * `margin` requires it to be that far inside.
 */
export function useIsNearViewport(margin = 600, inList = false) {
  const ref = useRef<ViewInstance>(null);
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    const box = ref.current as unknown as HTMLElement | null;
    if (isNear || !box) return;
    const watcher = new IntersectionObserver(
      (entries) => {
        // Mount views above the viewport right away, which were scrolled past quickly. Mounting them later
        // would shift the visible content.
        const isScrolledPast = ({
          boundingClientRect: { height, bottom },
          rootBounds,
        }: IntersectionObserverEntry) => inList && height > 0 && !!rootBounds && bottom <= rootBounds.top;
        if (entries.some((entry) => entry.isIntersecting || isScrolledPast(entry))) setIsNear(true);
      },
      // `rootMargin` only has an effect if `root` is the scroll container itself.
      { root: closestScroller(box), rootMargin: `${margin}px 0px` },
    );
    watcher.observe(box);
    return () => watcher.disconnect();
  }, [isNear, margin, inList]);
  return { ref, isNear };
}
