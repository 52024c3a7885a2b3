import { useRef } from 'react';
import { tell, URGENT_MS } from '../../core/tell';
import { type EventUpdate, EventUpdates, withChanged } from '../../data/events/night/eventUpdates';
import type { EventSection } from '../../shell/slots';
import { useEventNews } from '../useEventNews';
import { placeOfSection } from './sight';
import { pingsGuests, type UpdateType } from './updateTypes';

/** What was said longer ago is no news to somebody who comes back. */
const FRESH_MS = 5 * 60_000;
const SHOWN_MS = 6000;

/** Whoever reads elsewhere on the page hears what the organiser says. */
export default function UpdatesWatch({ event: { id }, rights }: EventSection) {
  const last = useRef('');
  const show = async ([newest]: EventUpdate[]) => {
    if (!newest?.message || newest.created_at <= last.current) return;
    last.current = newest.created_at;
    if (newest.is_mine || Date.now() - Date.parse(newest.created_at) > FRESH_MS) return;
    if ((await placeOfSection(id)) === 'inView') return;
    // Whoever is just scrolling reads that they have to leave, too: anything else steps aside for the next touch.
    const manner = pingsGuests(newest.update_type as UpdateType) ? 'warning' : 'info';
    tell(newest.message, manner, newest.update_type === 'safety' ? URGENT_MS : SHOWN_MS);
  };
  const read = async () => show((await EventUpdates.read(id)) ?? []);
  useEventNews(
    id,
    'updates',
    () => void read(),
    (changed) => {
      // Whoever may have written it reads whose it is.
      if (rights.canPost) return false;
      void show(withChanged([], changed));
      return true;
    },
  );
  return null;
}
