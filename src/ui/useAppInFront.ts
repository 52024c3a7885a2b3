import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

/** Whether somebody can be looking: neither another app nor another tab is in front. */
export function useAppInFront() {
  const [inFront, setInFront] = useState(true);
  useEffect(() => {
    const listener = AppState.addEventListener('change', (state) => setInFront(state === 'active'));
    return () => listener.remove();
  }, []);
  return inFront;
}
