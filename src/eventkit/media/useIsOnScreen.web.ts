import { useEffect, useRef, useState } from 'react';
import type { ViewInstance } from 'react-native';

/** Whether at least half of the view can be seen now. */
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
