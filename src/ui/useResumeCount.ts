import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

/** Returns how often the app has returned to the foreground. */
export function useResumeCount() {
  const [returns, setReturns] = useState(0);
  useEffect(() => {
    const listener = AppState.addEventListener(
      'change',
      (state) => state === 'active' && setReturns((now) => now + 1),
    );
    return () => listener.remove();
  }, []);
  return returns;
}
