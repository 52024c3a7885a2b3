import { BackHandler } from 'react-native';
import { backStack } from './backStack';

/** Lets the device's back button close what is open. Answers its own end. */
export function watchBackButton() {
  const listener = BackHandler.addEventListener('hardwareBackPress', () => backStack.pop());
  return () => listener.remove();
}
