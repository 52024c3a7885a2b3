import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { screenStack } from '../../shell/screens';
import { watchVisibleScreen } from '../../shell/visibleScreen';

const isTabVisible = () => screenStack.get().length === 0 && AppState.currentState !== 'background';

/** Whether the tab itself is in sight: no sheet or page over it, and the app not put away. */
export const useIsTabVisible = () => useSyncExternalStore(watchVisibleScreen, isTabVisible, () => false);
