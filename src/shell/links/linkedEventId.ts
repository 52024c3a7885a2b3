import { pageHistory } from '../../ui/overlay/pageHistory';
import { parseLink } from './parseLink';

/** Returns the id of the event in the browser's URL, from a link or a reloaded page. */
export function linkedEventId(): string | null {
  const { page, sheet } = pageHistory.now();
  const link = parseLink(sheet ?? page);
  return link?.to === 'event' ? link.id : null;
}
