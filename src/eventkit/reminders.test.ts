import { tell } from '../core/tell';
import { ReminderManager } from '../data/events/reminderManager';
import type { Event } from '../data/records';
import { remind } from './reminders';

jest.mock('../core/tell', () => ({ tell: jest.fn() }));
jest.mock('../core/backend/ownRow', () => ({ readOwnRow: async () => null }));

test.each([
  [{ event_time: '10:00', end_time: '17:00' }, '10:00', 'Reminder set — 1 hour before'],
  [{}, '20:00', 'Reminder set for 19:00 that day'],
  // At seven in the evening nobody would be there any more.
  [{ end_time: '17:00' }, '13:00', 'Reminder set for 12:00 that day'],
])('of an event with %j one is reminded an hour before %s', async (times, hour, words) => {
  const set = jest.spyOn(ReminderManager, 'set').mockResolvedValue(true);
  const event_date = '2099-03-07';
  await remind({ id: hour, event_date, ...times } as Event, 'thandi');
  expect(set).toHaveBeenLastCalledWith('thandi', hour, event_date, hour, 60);
  expect(tell).toHaveBeenLastCalledWith(words, 'success');
});
