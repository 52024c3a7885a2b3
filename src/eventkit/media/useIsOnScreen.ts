import { useEffect, useRef, useState } from 'react';
import { Dimensions, type ViewInstance } from 'react-native';

const CHECK_INTERVAL_MS = 400;

/** Returns whether at least half of the view is visible. */
export function useIsOnScreen() {
  const ref = useRef<ViewInstance>(null);
  const [isOnScreen, setOnScreen] = useState(false);
  useEffect(() => {
    const measure = () =>
      ref.current?.measureInWindow((_x, y, _width, height) => {
        const visibleHeight = Math.min(y + height, Dimensions.get('window').height) - Math.max(y, 0);
        setOnScreen(height > 0 && visibleHeight >= height / 2);
      });
    measure();
    const timer = setInterval(measure, CHECK_INTERVAL_MS);
    return () => clearInterval(timer);
  }, []);
  return { ref, isOnScreen };
}
