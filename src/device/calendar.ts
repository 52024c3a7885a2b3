import { PLATFORM } from '../core/settings/platform';
import { type CalendarEvent, type CalendarResult, calendarEntry } from './calendarEntry';
import { withSystemUi } from './systemUi';

const CALENDAR_NAME = 'Dav Orozo';
const loadCalendarApi = () => import('expo-calendar');

async function findOrCreateCalendar() {
  const { CalendarAccessLevel, createCalendar, EntityTypes, getCalendars, getDefaultCalendarSync } =
    await loadCalendarApi();
  const allCalendars = await getCalendars(EntityTypes.EVENT);
  const existing = allCalendars.find(({ title }) => title === CALENDAR_NAME);
  if (existing) return existing;
  const settings = {
    title: CALENDAR_NAME,
    name: CALENDAR_NAME,
    color: '#00f2ff',
    entityType: EntityTypes.EVENT,
  };
  if (PLATFORM === 'ios') {
    // iOS: Google and some other accounts don't allow new calendars. Use the default calendar instead.
    const defaultCalendar = getDefaultCalendarSync();
    const { sourceId, source } = defaultCalendar;
    return createCalendar({ ...settings, sourceId, source }).catch(() => defaultCalendar);
  }
  return createCalendar({
    ...settings,
    // Create a local calendar: an account's next sync could delete a calendar that its server doesn't know.
    source: { isLocalAccount: true, name: CALENDAR_NAME, type: 'LOCAL' },
    ownerAccount: 'personal',
    accessLevel: CalendarAccessLevel.OWNER,
  });
}

/** Writes events into the phone's calendar, in a calendar of the app's own. */
export const DeviceCalendar = {
  async requestPermission(): Promise<boolean> {
    try {
      const { requestCalendarPermissions } = await loadCalendarApi();
      return (await withSystemUi(() => requestCalendarPermissions())).status === 'granted';
    } catch {
      return false;
    }
  },

  async getOrCreateZuzezCalendar(): Promise<string | null> {
    try {
      return (await findOrCreateCalendar())?.id ?? null;
    } catch {
      return null;
    }
  },

  async addEvent(event: CalendarEvent): Promise<CalendarResult> {
    if (!(await DeviceCalendar.requestPermission())) return { success: false, error: 'Permission denied' };
    const calendar = await findOrCreateCalendar().catch(() => null);
    if (!calendar) return { success: false, error: 'Could not create calendar' };
    try {
      return { success: true, eventId: (await calendar.createEvent(calendarEntry(event))).id };
    } catch (error) {
      return { success: false, error: (error as Error).message };
    }
  },

  /** Returns false: phones write into the calendar directly instead of saving an .ics file. */
  saveFile: (_event: CalendarEvent) => false,
};
