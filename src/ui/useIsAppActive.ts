import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

/** Returns whether the app is in the foreground. */
export function useIsAppActive() {
  const [inFront, setInFront] = useState(true);
  useEffect(() => {
    // Read the current state first: changes are missed while the app lock hides this component.
    setInFront(AppState.currentState !== 'background');
    const listener = AppState.addEventListener('change', (state) => setInFront(state === 'active'));
    return () => listener.remove();
  }, []);
  return inFront;
}
