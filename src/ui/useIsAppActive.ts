import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

/** Whether somebody can be looking: neither another app nor another tab is in front. */
export function useIsAppActive() {
  const [inFront, setInFront] = useState(true);
  useEffect(() => {
    // Hidden behind the app lock, nothing heard that the app is back.
    setInFront(AppState.currentState !== 'background');
    const listener = AppState.addEventListener('change', (state) => setInFront(state === 'active'));
    return () => listener.remove();
  }, []);
  return inFront;
}
