import { pageHistory } from '../../ui/overlay/pageHistory';
import { readLink } from './readLink';

/** The event that the browser's address names: somebody came for it, or lay the page down on it. */
export function linkedEvent(): string | null {
  const { page, sheet } = pageHistory.now();
  const link = readLink(sheet ?? page);
  return link?.to === 'event' ? link.id : null;
}
