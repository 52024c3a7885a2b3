import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { openDoors } from '../../shell/doors';

const watch = (listener: () => void) => {
  const doors = openDoors.watch(listener);
  const app = AppState.addEventListener('change', listener);
  return () => {
    doors();
    app.remove();
  };
};
const isInSight = () => openDoors.get().length === 0 && AppState.currentState !== 'background';

/** Whether the tab itself is in sight: no sheet or page over it, and the app not put away. */
export const useLookedAt = () => useSyncExternalStore(watch, isInSight, () => false);
