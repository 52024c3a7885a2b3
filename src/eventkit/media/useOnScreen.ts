import { useEffect, useRef, useState } from 'react';
import { Dimensions, type ViewInstance } from 'react-native';

const EVERY_MS = 400;

/** Whether at least half of the view can be seen now. */
export function useOnScreen() {
  const ref = useRef<ViewInstance>(null);
  const [isOnScreen, setOnScreen] = useState(false);
  useEffect(() => {
    const look = () =>
      ref.current?.measureInWindow((_x, y, _width, height) => {
        const seen = Math.min(y + height, Dimensions.get('window').height) - Math.max(y, 0);
        setOnScreen(height > 0 && seen >= height / 2);
      });
    look();
    const timer = setInterval(look, EVERY_MS);
    return () => clearInterval(timer);
  }, []);
  return { ref, isOnScreen };
}
