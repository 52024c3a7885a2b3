import * as connection from '../../device/network/connection';
import type { Event } from '../records';
import { keepList, lastVisit } from './keptEvents';

test('a list that got shorter in a night without signal is still of last evening', async () => {
  const [evening, morning] = [new Date('2027-03-05T19:00:00Z'), new Date('2027-03-06T06:00:00Z')];
  const now = jest.spyOn(Date, 'now').mockReturnValue(evening.getTime());
  const events = ['braai', 'jazz'].map((id) => ({ id, event_date: '2999-01-01' }) as Event);
  await keepList(events, 'me');
  now.mockReturnValue(morning.getTime());
  jest.spyOn(connection, 'isOffline').mockReturnValue(true);
  await keepList(events.slice(1), 'me');
  expect(await lastVisit('me')).toEqual({ events: events.slice(1), knownAt: evening.getTime() });
});
