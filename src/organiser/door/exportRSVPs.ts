/*
 * Loads an event's guest list, builds CSV text and a file name from it and saves the file, with a
 * toast if loading or saving fails.
 */
import { showToast } from '../../core/toast';
import { GuestList, type GuestListEntry } from '../../data/events/door/guestList';
import type { Event } from '../../data/records';
import { saveTextFile } from '../../device/files/saveTextFile';

/**
 * An empty moment gives an empty field; without the check it would read "Invalid Date".
 */
const localDateText = (moment: string) => (moment ? new Date(moment).toLocaleDateString() : '');

/** Returns the RSVPs as CSV. Usernames contain no commas, so the fields need no quotes. */
export const buildCSV = (rows: readonly Pick<GuestListEntry, 'username' | 'status' | 'created_at'>[]) =>
  [
    'Username,Status,RSVP Date',
    ...rows.map(
      ({ username, status, created_at }) =>
        `${username || 'Unknown'},${status || 'going'},${localDateText(created_at)}`,
    ),
  ].join('\n');

/**
 * A run of whitespace becomes one underscore. A null or empty title falls back to "event".
 */
export const csvFileName = (title: string | null | undefined) =>
  `${title?.replace(/\s+/g, '_') || 'event'}_rsvps.csv`;

/**
 * An empty list is still an array, so it exports the header line alone.
 */
export async function exportRSVPs({ id, title }: Pick<Event, 'id' | 'title'>) {
  const rows = await GuestList.readAll(id);
  if (!rows) return showToast('The guest list could not be loaded. Try again.', 'error');
  if ((await saveTextFile(csvFileName(title), buildCSV(rows))) === null)
    showToast('The guest list could not be exported.', 'error');
}
