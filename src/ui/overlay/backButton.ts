import { BackHandler } from 'react-native';
import { backStack } from './backStack';

/** Closes the top layer when the hardware back button is pressed. Returns an unsubscribe function. */
export function watchBackButton() {
  const listener = BackHandler.addEventListener('hardwareBackPress', () => backStack.pop());
  return () => listener.remove();
}
