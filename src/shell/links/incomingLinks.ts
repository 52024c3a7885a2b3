import { Linking } from 'react-native';

/** Links that the device hands to the app. */
export const incomingLinks = {
  /** The one that started the app. */
  first: () => Linking.getInitialURL(),
  /** Every later one. Answers its own end. */
  watch(onLink: (link: string) => void) {
    const listener = Linking.addEventListener('url', ({ url }) => onLink(url));
    return () => listener.remove();
  },
};
