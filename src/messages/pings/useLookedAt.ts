import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { openDoors } from '../../shell/doors';
import { watchFront } from '../../shell/inFront';

const isInSight = () => openDoors.get().length === 0 && AppState.currentState !== 'background';

/** Whether the tab itself is in sight: no sheet or page over it, and the app not put away. */
export const useLookedAt = () => useSyncExternalStore(watchFront, isInSight, () => false);
