import { useEffect, useEffectEvent } from 'react';
import { deadLink } from './deadLink';
import { incomingLinks } from './incomingLinks';
import { type AppLink, isBrokenLink, parseLink } from './parseLink';

/** Opens the link that started the app, and all later ones. */
export function useDeviceLinks(openLink: (link: AppLink) => void) {
  const follow = useEffectEvent((address: string) => {
    const link = parseLink(address);
    if (link) openLink(link);
    else if (isBrokenLink(address)) deadLink.show('address');
  });
  useEffect(() => incomingLinks.watch((address) => follow(address)), []);
}
