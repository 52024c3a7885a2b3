import { Linking } from 'react-native';
import { untilHeard } from '../../core/untilHeard';

/** Links that the device hands to the app, also the one that started it, and those within it that only the navigator opens. */
export const incomingLinks = untilHeard<string>();

// Once: the system goes on naming the one that started the app.
Linking.getInitialURL().then(
  (first) => first && incomingLinks.put(first),
  () => {},
);
Linking.addEventListener('url', ({ url }) => incomingLinks.put(url));
