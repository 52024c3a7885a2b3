/*
 * Tests which calendar receives an event on each platform, with the calendar API mocked. The tests
 * run in order and share the mocks.
 */
import * as Calendars from 'expo-calendar';
import { DeviceCalendar } from './calendar';

let mockPlatform = 'ios';
jest.mock('../core/settings/platform', () => ({
  // A getter, so that the second test can switch the platform after the module has been loaded.
  get PLATFORM() {
    return mockPlatform;
  },
}));
jest.mock('expo-calendar', () => ({
  CalendarAccessLevel: {},
  EntityTypes: {},
  requestCalendarPermissions: async () => ({ status: 'granted' }),
  getCalendars: jest.fn(),
  getDefaultCalendarSync: jest.fn(),
  createCalendar: jest.fn(),
}));

const { getCalendars, getDefaultCalendarSync, createCalendar } = jest.mocked(Calendars);
/**
 * The event ID names the calendar that created it, so the result shows where the event went.
 */
const calendar = (title: string) =>
  ({ title, sourceId: `${title}’s account`, createEvent: async () => ({ id: `in ${title}` }) }) as never;
const night = { id: 'e1', event_date: '2026-03-08' };

test('iOS: adds the event to the default calendar if the account allows no new one', async () => {
  // Neither title is the app's own, so the code tries to create a calendar before it falls back to
  // Gmail.
  getCalendars.mockResolvedValue([calendar('Birthdays'), calendar('Gmail')]);
  getDefaultCalendarSync.mockReturnValue(calendar('Gmail'));
  createCalendar.mockRejectedValueOnce(new Error('That account does not allow calendars to be added'));
  expect(await DeviceCalendar.addEvent(night)).toEqual({ success: true, eventId: 'in Gmail' });
  expect(createCalendar.mock.lastCall![0]).toMatchObject({ title: 'Dav Orozo', sourceId: 'Gmail’s account' });
});

test('Android: creates a local calendar once, even without an account', async () => {
  mockPlatform = 'android';
  getCalendars.mockResolvedValueOnce([]);
  createCalendar.mockResolvedValueOnce(calendar('Dav Orozo'));
  expect(await DeviceCalendar.addEvent(night)).toEqual({ success: true, eventId: 'in Dav Orozo' });
  expect(createCalendar.mock.lastCall![0]).toMatchObject({ source: { isLocalAccount: true } });
  getCalendars.mockResolvedValueOnce([calendar('Dav Orozo')]);
  // Forgets the first creation, so that the last check covers only the second event, which must
  // reuse the calendar found by its title.
  createCalendar.mockClear();
  await DeviceCalendar.addEvent(night);
  expect(createCalendar).not.toHaveBeenCalled();
});
