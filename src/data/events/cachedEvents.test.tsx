import * as connection from '../../device/network/connection';
import type { Event } from '../records';
import { cacheFeed, getCachedFeed } from './cachedEvents';
import { OfflineTickets } from './door/offlineTickets';
import { TicketManager } from './door/ticketManager';

test('keeps the old timestamp when the list shrinks offline', async () => {
  const [evening, morning] = [new Date('2027-03-05T19:00:00Z'), new Date('2027-03-06T06:00:00Z')];
  const now = jest.spyOn(Date, 'now').mockReturnValue(evening.getTime());
  const events = ['braai', 'jazz'].map((id) => ({ id, event_date: '2999-01-01' }) as Event);
  await cacheFeed(events, 'me');
  now.mockReturnValue(morning.getTime());
  jest.spyOn(connection, 'isOffline').mockReturnValue(true);
  await cacheFeed(events.slice(1), 'me');
  expect(await getCachedFeed('me')).toEqual({ events: events.slice(1), knownAt: evening.getTime() });
});

test("shows newer ticket data offline and doesn't overwrite it", async () => {
  const jazz = { id: 'jazz', event_date: '2999-01-01', title: 'Jazz', venue_name: 'The Yard' } as Event;
  const rsvp = { id: 'r1', event_id: 'jazz', user_id: 'me', created_at: '' };
  const readAt = Date.now() - 120_000;
  await cacheFeed([jazz], 'me');
  await OfflineTickets.save({
    rsvp,
    event: { ...jazz, venue_name: 'The Pier' },
    readAt: readAt + 60_000,
    text: 'code',
  });
  expect((await getCachedFeed('me'))?.events).toMatchObject([{ title: 'Jazz', venue_name: 'The Pier' }]);
  expect(await TicketManager.getTicketText({ rsvp, event: jazz, readAt })).toBe('code');
  expect((await OfflineTickets.find('me', 'jazz'))?.event.venue_name).toBe('The Pier');
  jest.spyOn(Date, 'now').mockReturnValue(readAt + 1000); // the device clock was set back
  await TicketManager.getTicketText({ rsvp, event: jazz, readAt });
  expect((await OfflineTickets.find('me', 'jazz'))?.event.venue_name).toBe('The Yard');
});
