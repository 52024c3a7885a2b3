import { useEffect, useRef } from 'react';
import type { ViewInstance } from 'react-native';
import { closestScroller } from '../core/closestScroller.web';

/**
 * Keeps the visible rows in place when the list's header changes its height. Returns the ref for the header.
 */
export function useHeaderAnchor() {
  const header = useRef<ViewInstance>(null);
  useEffect(() => {
    const box = header.current as unknown as HTMLElement;
    const scroller = closestScroller(box);
    if (!scroller) return;
    // The browser's own scroll anchoring fails on cards with pictures, so disable it.
    scroller.style.setProperty('overflow-anchor', 'none');
    let height = box.offsetHeight;
    const watcher = new ResizeObserver(() => {
      const before = height;
      height = box.offsetHeight;
      if (height !== before && scroller.scrollTop > before) scroller.scrollTop += height - before;
    });
    watcher.observe(box);
    return () => watcher.disconnect();
  }, []);
  return header;
}
