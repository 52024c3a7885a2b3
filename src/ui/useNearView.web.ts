import { useEffect, useRef, useState } from 'react';
import type { View } from 'react-native';

/** Turns true once the view comes near the screen, and stays so. */
export function useNearView(ahead = 600) {
  const ref = useRef<View>(null);
  const [near, setNear] = useState(false);
  useEffect(() => {
    const box = ref.current as unknown as HTMLElement | null;
    if (near || !box) return;
    const watcher = new IntersectionObserver(
      (entries) => {
        if (entries.some((entry) => entry.isIntersecting)) setNear(true);
      },
      { root: scroller(box), rootMargin: `${ahead}px 0px` },
    );
    watcher.observe(box);
    return () => watcher.disconnect();
  }, [near, ahead]);
  return { ref, near };
}

/** The margin counts only around the box that scrolls. */
function scroller(box: HTMLElement) {
  for (let up = box.parentElement; up; up = up.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(up).overflowY)) return up;
  }
  return null;
}
