import { isOwnUrl, openLink } from '../../core/text/links';
import { normalizeUrl } from '../../core/text/normalizeUrl';
import { openEventById } from '../openEventById';
import { openLinkedProfile } from '../openLinkedProfile';
import { parseLink } from './parseLink';

/** Opens a link that a user has typed: inside the app if it leads there, else as an external page. */
export async function openTypedLink(input: string): Promise<boolean> {
  const url = normalizeUrl(input);
  const link = isOwnUrl(url) ? parseLink(url) : null;
  if (link?.to === 'event') return openEventById(link.id);
  if (link?.to === 'profile') return openLinkedProfile(link);
  return openLink(url);
}
