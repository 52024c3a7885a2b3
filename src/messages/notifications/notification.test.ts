import type { NotificationWithActor } from '../../data/notifications/notificationManager';
import {
  isInSegment,
  NOTIFICATION_SEGMENTS,
  notificationTargetOf,
  notificationTitleOf,
} from './notification';

const now = new Date(2027, 0, 8, 20, 0);

test.each([
  ['last midnight', new Date(2027, 0, 8), 'Today'],
  ['later today', new Date(2027, 0, 8, 23), 'Today'],
  ['a minute before midnight', new Date(2027, 0, 7, 23, 59), 'This Week'],
  ['midnight six days ago', new Date(2027, 0, 2), 'This Week'],
  ['seven days ago, before midnight', new Date(2027, 0, 1, 23, 59), 'Older'],
])('assigns a notification to its period: %s', (_, time, segment) =>
  expect(
    NOTIFICATION_SEGMENTS.filter((candidate) => isInSegment(time.toISOString(), candidate, now)),
  ).toEqual([segment]),
);
test('assigns invalid times to no period', () =>
  expect(NOTIFICATION_SEGMENTS.filter((candidate) => isInSegment('soon', candidate, now))).toEqual([]));

test.each<[Partial<NotificationWithActor>, string]>([
  [
    { type: 'message', title: 'New Message', actor: { username: 'thandi', avatar_url: null } },
    'New Message from thandi',
  ],
  [{ type: 'message', title: 'New Message', actor: null }, 'New Message'],
  [{ type: 'vibe', title: 'New vibe', actor: { username: 'thandi', avatar_url: null } }, 'New vibe'],
])('returns the title of notification %j', (notice, title) =>
  expect(notificationTitleOf(notice as NotificationWithActor)).toBe(title),
);

const event = { to: 'event', id: 'e' };
const person = { to: 'person', id: 'p' };
test.each<[string, Partial<NotificationWithActor>, unknown]>([
  ['rsvp', { event_id: 'e', actor_id: 'p' }, event],
  ['vibe', { data: { event_id: 'e' } }, event],
  ['lift_seat', { event_id: 'e' }, { ...event, targetSection: 'lifts' }],
  ['vibe', { actor_id: 'p' }, null],
  ['message', { actor_id: 'p' }, person],
  ['follow', { data: { viewer_id: 'p' } }, person],
  ['follow', {}, null],
  ['follow', { actor_id: 'p', data: { kind: 'club_invite' } }, { to: 'clubs' }],
  ['crew_invite', { actor_id: 'p' }, { to: 'crew' }],
  ['booking', { actor_id: 'p' }, { to: 'bookings' }],
  ['moderation_case', {}, { to: 'console' }],
  ['spark', { actor_id: 'p' }, person],
  ['event_invite', { event_id: 'e', actor_id: 'p' }, event],
  [
    'lift_doubt',
    { event_id: 'e', data: { event_id: 'e', rides_with: 'p' } },
    { to: 'conversation', id: 'p' },
  ],
  ['level_up', { actor_id: 'me' }, null],
])('"%s" with %j opens %j', (type, fields, target) =>
  expect(
    notificationTargetOf({ type, recipient_id: 'me', data: {}, ...fields } as NotificationWithActor),
  ).toEqual(target),
);
