import { Linking } from 'react-native';
import { bufferedEvent } from '../../core/bufferedEvent';

/** Links that the device hands to the app, also the one that started it, and those within it that only the navigator opens. */
export const incomingLinks = bufferedEvent<string>();

/**
 * Listens from the app's start on, also while it is locked. What started it is asked for then alone: the system goes on
 * naming it.
 */
export function watchDeviceLinks() {
  Linking.getInitialURL().then(
    (first) => first && incomingLinks.emit(first),
    () => {},
  );
  const listener = Linking.addEventListener('url', ({ url }) => incomingLinks.emit(url));
  return () => listener.remove();
}
