import { useEffect, useRef } from 'react';
import type { ViewInstance } from 'react-native';
import { closestScroller } from '../core/closestScroller.web';

/** Keeps a list's rows where they are while the header above them grows or shrinks. */
export function useHeaderAnchor() {
  const header = useRef<ViewInstance>(null);
  useEffect(() => {
    const box = header.current as unknown as HTMLElement;
    const scroller = closestScroller(box);
    if (!scroller) return;
    // The browser's own way fails on cards with pictures, and must not help twice.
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
