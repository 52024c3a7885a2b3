import { useEffect, useEffectEvent } from 'react';
import { incomingLinks } from './incomingLinks';
import { type Link, readLink } from './readLink';

/** Follows the link that started the app, and every later one. */
export function useDeviceLinks(openLink: (link: Link) => void) {
  const follow = useEffectEvent((address: string) => {
    const link = readLink(address);
    if (link) openLink(link);
  });
  useEffect(() => incomingLinks.watch((address) => follow(address)), []);
}
