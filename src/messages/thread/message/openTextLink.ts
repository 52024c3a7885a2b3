/*
 * Decides where a link from a message opens: app links are parsed and routed by their target, and
 * the rest go to `safeOpenExternal`.
 */
import { APP_WEB_URL, PREVIEWS_URL } from '../../../core/settings/settings';
import { safeOpenExternal } from '../../../core/text/links';
import { incomingLinks } from '../../../shell/links/incomingLinks';
import { parseLink } from '../../../shell/links/parseLink';
import { openEventById } from '../../../shell/openEventById';
import { openLinkedProfile } from '../../../shell/openLinkedProfile';

/**
 * The added slash keeps a longer host that merely begins with the same text from matching; an
 * unset address is skipped.
 */
const isAppLink = (link: string) =>
  [APP_WEB_URL, PREVIEWS_URL].some((site) => site && link.startsWith(`${site}/`));

/** Opens app links in the app, and other pages after a confirmation. */
export async function openTextLink(link: string) {
  const inside = isAppLink(link) ? parseLink(link) : null;
  if (inside?.to === 'event') return openEventById(inside.id);
  if (inside?.to === 'profile') return openLinkedProfile(inside);
  // An app link with another or no target falls through to the external path.
  if (inside?.to === 'reel') return incomingLinks.emit(link);
  return safeOpenExternal(link);
}
