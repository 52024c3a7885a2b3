import { isOwnUrl, openLink } from '../../core/text/links';
import { normalizeUrl } from '../../core/text/normalizeUrl';
import { openEventById } from '../openEventById';
import { openLinkedProfile } from '../openLinkedProfile';
import { parseLink } from './parseLink';

/** Opens what somebody typed as a link: inside the app where it leads there, else as any page elsewhere. */
export async function openTypedLink(input: string): Promise<boolean> {
  const url = normalizeUrl(input);
  const link = isOwnUrl(url) ? parseLink(url) : null;
  if (link?.to === 'event') return openEventById(link.id);
  if (link?.to === 'profile') return openLinkedProfile(link);
  return openLink(url);
}
