import type { Event } from '../../data/records';
import { programmeDayField } from './dayField';

const daysOf = (event_date: string, end_date: string | null) =>
  programmeDayField('set_date', { event_date, end_date } as Event).flatMap(({ options }) => options);

test('offers a day field only for multi-day events', () => {
  expect(daysOf('2026-11-13', '2026-11-15')).toEqual([
    { key: '2026-11-13', label: 'Fri, 13 Nov' },
    { key: '2026-11-14', label: 'Sat, 14 Nov' },
    { key: '2026-11-15', label: 'Sun, 15 Nov' },
  ]);
  expect([daysOf('2026-11-13', null), daysOf('2026-11-13', '2026-11-13')]).toEqual([[], []]);
});
