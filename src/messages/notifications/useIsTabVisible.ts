import { useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { screenStack } from '../../shell/screens';
import { watchVisibleScreen } from '../../shell/visibleScreen';

const isTabVisible = () => screenStack.get().length === 0 && AppState.currentState !== 'background';

/** Returns whether the tab is visible: no screen or sheet covers it, and the app is active. */
export const useIsTabVisible = () => useSyncExternalStore(watchVisibleScreen, isTabVisible, () => false);
