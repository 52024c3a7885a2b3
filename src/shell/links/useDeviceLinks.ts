import { useEffect, useEffectEvent } from 'react';
import { deadLink } from './deadLink';
import { incomingLinks } from './incomingLinks';
import { isBrokenLink, type Link, readLink } from './readLink';

/** Follows the link that started the app, and every later one. */
export function useDeviceLinks(openLink: (link: Link) => void) {
  const follow = useEffectEvent((address: string) => {
    const link = readLink(address);
    if (link) openLink(link);
    else if (isBrokenLink(address)) deadLink.show('address');
  });
  useEffect(() => incomingLinks.watch((address) => follow(address)), []);
}
