/*
 * Checks when moments can be posted and when they are shown, on both sides of each limit, for a
 * concert from 20:00 to 23:00.
 */
import type { Event } from '../data/records';
import { acceptsMoments, mayHaveMoments } from './sectionAvailability';

const concert = { event_date: '2026-03-07', event_time: '20:00', end_time: '23:00' } as Event;

test.each([
  ['before the door opens', '2026-03-07T17:59', { canPost: false, isShown: false }],
  ['after the doors open', '2026-03-07T18:01', { canPost: true, isShown: true }],
  ['20 hours after the end', '2026-03-08T19:00', { canPost: true, isShown: true }],
  ['until the last moment expires', '2026-03-09T18:00', { canPost: false, isShown: true }],
  ['two days after the end', '2026-03-09T23:01', { canPost: false, isShown: false }],
])('availability of moments %s', (_, time, expected) => {
  // Without a zone, the text is read as local time. At 18:00 on 9 March, 43 hours after the end,
  // only viewing remains.
  const now = new Date(time);
  expect({ canPost: acceptsMoments(concert, now), isShown: mayHaveMoments(concert, now) }).toEqual(expected);
});
