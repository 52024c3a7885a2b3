import { withRow } from '../../data/kit/pageRows';
import type { Deed } from '../../data/people/activityFeedManager';
import { askFrom, BY_LATEST } from './deeds';

const deed = (kind: Deed['kind'], person: string, event: string, minute: number) =>
  ({ kind, at: `2026-12-23T20:${minute}:00.000Z`, actor: { id: person }, event: { id: event } }) as Deed;

test('what is new leads, and the same deed anew stands once', () => {
  const rows = [deed('checkin', 'naledi', 'roof', 10), deed('rsvp', 'sipho', 'roof', 10)];
  const newer = [deed('rsvp', 'sipho', 'roof', 20), deed('checkin', 'naledi', 'yard', 30)];
  const known = newer.reduce((all, one) => withRow(all, one, BY_LATEST), { rows, hasMore: false });
  expect(known.rows).toEqual([newer[1], newer[0], rows[0]]);
});

test('a Touch Down that waited for a connection is asked for too', () => {
  const known = [deed('rsvp', 'sipho', 'roof', 30)];
  expect(askFrom(known, '2026-12-23T20:40:00.000Z')).toBe('2026-12-23T20:30:00.000Z');
  expect(askFrom(known, '2026-12-23T20:15:00.000Z')).toBe('2026-12-23T20:14:59.999Z');
  expect(askFrom([], '2026-12-23T20:15:00.000Z')).toBe('2026-12-23T20:14:59.999Z');
});
