import type { Event } from '../data/records';
import { renderInApp } from '../ui/testing';
import { EventListRow } from './EventListRow';

test.each<[string, Partial<Event>, string]>([
  ['one to come', { event_time: '18:00' }, 'Braai, Tonight, Saved'],
  ['one that was called off', { status: 'cancelled' }, 'Braai, 02 Jan, cancelled, Saved'],
  ['one that is over', { event_date: '2027-01-01' }, 'Braai, 01 Jan, passed, Saved'],
])('%s in a list of saved events', async (name, row, label) => {
  jest.useFakeTimers({ now: new Date('2027-01-02T09:00:00+02:00') });
  const event = { id: name, title: 'Braai', event_date: '2027-01-02', status: 'published', ...row } as Event;
  const list = await renderInApp(<EventListRow event={event} mark={{ icon: 'bookmark', label: 'Saved' }} />);
  list.getByRole('button', { name: label });
  jest.useRealTimers();
});
