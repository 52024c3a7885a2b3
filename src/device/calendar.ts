import { PLATFORM } from '../core/settings/platform';
import { type CalendarEvent, type CalendarResult, calendarEntry } from './calendarEntry';
import { outing } from './outing';

const NAME = 'Dav Orozo';
const calendars = () => import('expo-calendar');

async function findOrCreate() {
  const { CalendarAccessLevel, createCalendar, EntityTypes, getCalendars, getDefaultCalendarSync } =
    await calendars();
  const all = await getCalendars(EntityTypes.EVENT);
  const own = all.find(({ title }) => title === NAME);
  if (own) return own;
  const looks = { title: NAME, name: NAME, color: '#00f2ff', entityType: EntityTypes.EVENT };
  if (PLATFORM === 'ios') {
    // Google's accounts, and others, take no further calendar there: the event goes to all the others.
    const usual = getDefaultCalendarSync();
    const { sourceId, source } = usual;
    return createCalendar({ ...looks, sourceId, source }).catch(() => usual);
  }
  return createCalendar({
    ...looks,
    // On the phone itself: an account's next update may remove what its server doesn't know.
    source: { isLocalAccount: true, name: NAME, type: 'LOCAL' },
    ownerAccount: 'personal',
    accessLevel: CalendarAccessLevel.OWNER,
  });
}

/** The phone's calendar, with one of the app's own in it. */
export const DeviceCalendar = {
  async requestPermission(): Promise<boolean> {
    try {
      const { requestCalendarPermissions } = await calendars();
      return (await outing(() => requestCalendarPermissions())).status === 'granted';
    } catch {
      return false;
    }
  },

  async getOrCreateZuzezCalendar(): Promise<string | null> {
    try {
      return (await findOrCreate())?.id ?? null;
    } catch {
      return null;
    }
  },

  async addEvent(event: CalendarEvent): Promise<CalendarResult> {
    if (!(await DeviceCalendar.requestPermission())) return { success: false, error: 'Permission denied' };
    const calendar = await findOrCreate().catch(() => null);
    if (!calendar) return { success: false, error: 'Could not create calendar' };
    try {
      return { success: true, eventId: (await calendar.createEvent(calendarEntry(event))).id };
    } catch (error) {
      return { success: false, error: (error as Error).message };
    }
  },

  /** The next best thing where there is no calendar to write into: a file that calendars open. */
  saveFile: (_event: CalendarEvent) => false,
};
