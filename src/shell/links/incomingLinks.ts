import { Linking } from 'react-native';
import { untilHeard } from '../../core/untilHeard';

/** Links that the device hands to the app, also the one that started it, and those within it that only the navigator opens. */
export const incomingLinks = untilHeard<string>();

/**
 * Listens from the app's start on, also while it is locked. What started it is asked for then alone: the system goes on
 * naming it.
 */
export function hearLinks() {
  Linking.getInitialURL().then(
    (first) => first && incomingLinks.put(first),
    () => {},
  );
  const listener = Linking.addEventListener('url', ({ url }) => incomingLinks.put(url));
  return () => listener.remove();
}
