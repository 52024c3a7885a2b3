import { APP_WEB_URL } from '../../../core/settings/settings';
import { safeOpenExternal } from '../../../core/text/links';
import { readLink } from '../../../shell/links/readLink';
import { openEventById } from '../../../shell/openEventById';
import { openPerson } from '../../../shell/openPerson';

/** An event or a person of the app opens here, any other page after a question. */
export async function openTextLink(link: string) {
  const inside = APP_WEB_URL && link.startsWith(`${APP_WEB_URL}/`) ? readLink(link) : null;
  if (inside?.to === 'event') return openEventById(inside.id);
  if (inside?.to === 'profile') return openPerson(inside);
  return safeOpenExternal(link);
}
