import { Linking } from 'react-native';
import { createBufferedEvent } from '../../core/bufferedEvent';

/**
 * Links that the device passes to the app, including the one that started it, and links within the app that
 * only the navigator can open.
 */
export const incomingLinks = createBufferedEvent<string>();

/**
 * Listens from startup on, also while the app is locked. Reads the initial link only once, because the system
 * keeps returning it.
 */
export function watchDeviceLinks() {
  Linking.getInitialURL().then(
    (first) => first && incomingLinks.emit(first),
    () => {},
  );
  const listener = Linking.addEventListener('url', ({ url }) => incomingLinks.emit(url));
  return () => listener.remove();
}
