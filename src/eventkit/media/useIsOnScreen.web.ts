import { useEffect, useRef, useState } from 'react';
import type { ViewInstance } from 'react-native';

/** Returns whether at least half of the view is visible. */
export function useIsOnScreen() {
  const ref = useRef<ViewInstance>(null);
  const [isOnScreen, setOnScreen] = useState(false);
  useEffect(() => {
    const observer = new IntersectionObserver(([entry]) => setOnScreen(entry.isIntersecting), {
      threshold: 0.5,
    });
    observer.observe(ref.current as unknown as HTMLElement);
    return () => observer.disconnect();
  }, []);
  return { ref, isOnScreen };
}
