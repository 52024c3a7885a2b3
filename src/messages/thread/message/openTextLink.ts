import { APP_WEB_URL, PREVIEWS_URL } from '../../../core/settings/settings';
import { safeOpenExternal } from '../../../core/text/links';
import { incomingLinks } from '../../../shell/links/incomingLinks';
import { readLink } from '../../../shell/links/readLink';
import { openEventById } from '../../../shell/openEventById';
import { openPerson } from '../../../shell/openPerson';

const isOurs = (link: string) =>
  [APP_WEB_URL, PREVIEWS_URL].some((site) => site && link.startsWith(`${site}/`));

/** An event, a person or a reel of the app opens here, any other page after a question. */
export async function openTextLink(link: string) {
  const inside = isOurs(link) ? readLink(link) : null;
  if (inside?.to === 'event') return openEventById(inside.id);
  if (inside?.to === 'profile') return openPerson(inside);
  if (inside?.to === 'reel') return incomingLinks.put(link);
  return safeOpenExternal(link);
}
