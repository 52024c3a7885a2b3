import { isOwnAddress, openLink } from '../../core/text/links';
import { webAddress } from '../../core/text/webAddress';
import { openEventById } from '../openEventById';
import { openPerson } from '../openPerson';
import { readLink } from './readLink';

/** Opens what somebody typed as a link: inside the app where it leads there, else as any page elsewhere. */
export async function openContent(typed: string): Promise<boolean> {
  const address = webAddress(typed);
  const link = isOwnAddress(address) ? readLink(address) : null;
  if (link?.to === 'event') return openEventById(link.id);
  if (link?.to === 'profile') return openPerson(link);
  return openLink(address);
}
