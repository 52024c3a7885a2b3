import { pageHistory } from '../../ui/overlay/pageHistory';
import { parseLink } from './parseLink';

/** The event that the browser's address names: somebody came for it, or lay the page down on it. */
export function linkedEventId(): string | null {
  const { page, sheet } = pageHistory.now();
  const link = parseLink(sheet ?? page);
  return link?.to === 'event' ? link.id : null;
}
