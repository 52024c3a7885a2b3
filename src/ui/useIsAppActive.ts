import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

/** Returns whether the app is in the foreground. */
export function useIsAppActive() {
  const [isActive, setActive] = useState(true);
  useEffect(() => {
    // Read the current state first: changes are missed while the app lock hides this component.
    setActive(AppState.currentState !== 'background');
    const listener = AppState.addEventListener('change', (state) => setActive(state === 'active'));
    return () => listener.remove();
  }, []);
  return isActive;
}
