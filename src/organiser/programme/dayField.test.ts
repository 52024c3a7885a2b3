/*
 * Tests that the day field and the day text appear only when an event lasts longer than one day.
 */
import type { Event } from '../../data/records';
import { programmeDayField, programmeDayText } from './dayField';

/**
 * Returns just the day options. flatMap turns "no field" into an empty list, so both outcomes
 * compare alike.
 */
const daysOf = (event_date: string, end_date: string | null) =>
  programmeDayField('set_date', { event_date, end_date } as Event).flatMap(({ options }) => options);

test('offers a day field only for multi-day events', () => {
  expect(daysOf('2026-11-13', '2026-11-15')).toEqual([
    { key: '2026-11-13', label: 'Fri, 13 Nov' },
    { key: '2026-11-14', label: 'Sat, 14 Nov' },
    { key: '2026-11-15', label: 'Sun, 15 Nov' },
  ]);
  // A missing end date and an end on the first day both count as a single day.
  expect([daysOf('2026-11-13', null), daysOf('2026-11-13', '2026-11-13')]).toEqual([[], []]);
});

test('names the day of an act only at multi-day events', () => {
  const event = { event_date: '2026-11-13', end_date: '2026-11-15' } as Event;
  expect(programmeDayText(event, '2026-11-14')).toBe('Sat, 14 Nov');
  expect(programmeDayText({ ...event, end_date: null }, '2026-11-13')).toBe('');
});
