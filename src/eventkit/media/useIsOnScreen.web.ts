import { useEffect, useRef, useState } from 'react';
import type { ViewInstance } from 'react-native';

/** Returns whether at least half of the view is visible. */
export function useIsOnScreen() {
  const ref = useRef<ViewInstance>(null);
  const [isOnScreen, setOnScreen] = useState(false);
  useEffect(() => {
    const watcher = new IntersectionObserver(([entry]) => setOnScreen(entry.isIntersecting), {
      threshold: 0.5,
    });
    watcher.observe(ref.current as unknown as HTMLElement);
    return () => watcher.disconnect();
  }, []);
  return { ref, isOnScreen };
}
