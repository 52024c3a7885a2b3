import { tell } from '../../core/tell';
import { GuestList, type ListedGuest } from '../../data/events/door/guestList';
import type { Event } from '../../data/records';
import { saveText } from '../../device/files/saveText';

const dayOf = (moment: string) => (moment ? new Date(moment).toLocaleDateString() : '');

/** Names hold no commas, so nothing needs quotes. */
export const buildCSV = (rows: readonly Pick<ListedGuest, 'username' | 'status' | 'created_at'>[]) =>
  [
    'Username,Status,RSVP Date',
    ...rows.map(
      ({ username, status, created_at }) =>
        `${username || 'Unknown'},${status || 'going'},${dayOf(created_at)}`,
    ),
  ].join('\n');

export const csvName = (title: string | null | undefined) =>
  `${title?.replace(/\s+/g, '_') || 'event'}_rsvps.csv`;

/** Hands on everybody who answered, however many they are. */
export async function exportRSVPs({ id, title }: Pick<Event, 'id' | 'title'>) {
  const rows = await GuestList.readAll(id);
  if (!rows) return tell('The guest list could not be loaded. Try again.', 'error');
  if ((await saveText(csvName(title), buildCSV(rows))) === null)
    tell('The guest list could not be exported.', 'error');
}
