import { Linking } from 'react-native';
import { untilHeard } from '../../core/untilHeard';

const links = untilHeard<string>();
// Once: the system goes on naming the one that started the app.
Linking.getInitialURL().then(
  (first) => first && links.put(first),
  () => {},
);
Linking.addEventListener('url', ({ url }) => links.put(url));

/** Links that the device hands to the app, also the one that started it. */
export const incomingLinks = { watch: links.watch };
