import type { Event } from '../../data/records';
import { sortByDay } from './sortByDay';

test('sorts events by day and time, past ones last', () => {
  const events = [
    { id: 'yesterday', event_date: '2026-03-06', event_time: '18:00' },
    { id: 'late', event_date: '2026-03-08', event_time: '22:00' },
    { id: 'undated', event_date: null },
    { id: 'early', event_date: '2026-03-08', event_time: '09:00' },
    { id: 'running', event_date: '2026-03-07', event_time: '11:00', end_time: '15:00' },
  ] as Event[];
  const order = sortByDay(events, new Date('2026-03-07T12:00:00+02:00')).map(({ id }) => id);
  expect(order).toEqual(['running', 'early', 'late', 'undated', 'yesterday']);
});
