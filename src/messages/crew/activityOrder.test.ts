import { upsertRow } from '../../data/kit/pageRows';
import type { CrewAction } from '../../data/people/activityFeedManager';
import { ACTIVITY_LIST_OPTIONS, refetchStartOf } from './activityOrder';

const deed = (kind: CrewAction['kind'], person: string, event: string, minute: number) =>
  ({
    kind,
    at: `2026-12-23T20:${minute}:00.000Z`,
    actor: { id: person },
    event: { id: event },
  }) as CrewAction;

test('sorts activities newest first and replaces repeated ones', () => {
  const rows = [deed('checkin', 'naledi', 'roof', 10), deed('rsvp', 'sipho', 'roof', 10)];
  const newer = [deed('rsvp', 'sipho', 'roof', 20), deed('checkin', 'naledi', 'yard', 30)];
  const merged = newer.reduce((all, activity) => upsertRow(all, activity, ACTIVITY_LIST_OPTIONS), {
    rows,
    hasMore: false,
  });
  expect(merged.rows).toEqual([newer[1], newer[0], rows[0]]);
});

test('refetches from before a Touch Down that was sent late', () => {
  const merged = [deed('rsvp', 'sipho', 'roof', 30)];
  expect(refetchStartOf(merged, '2026-12-23T20:40:00.000Z')).toBe('2026-12-23T20:30:00.000Z');
  expect(refetchStartOf(merged, '2026-12-23T20:15:00.000Z')).toBe('2026-12-23T20:14:59.999Z');
  expect(refetchStartOf([], '2026-12-23T20:15:00.000Z')).toBe('2026-12-23T20:14:59.999Z');
});
