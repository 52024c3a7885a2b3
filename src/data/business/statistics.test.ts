import { AwardManager } from '../events/night/awardManager';
import { summarizeCrewActivity } from '../people/activityFeedManager';
import { countPerWeekday, providerStats } from './analyticsManager';

const now = new Date('2026-12-23T12:00:00Z'); // a Wednesday

test('calculates earnings, ratings and the chart of the last seven days', () => {
  const booking = (amount_cents: number, status: string, created_at: string) => ({
    amount_cents,
    status,
    created_at,
  });
  const bookings = [
    booking(15_050, 'completed', '2026-12-23T01:00:00+00:00'),
    {
      ...booking(10_000, 'completed', '2026-12-01T10:00:00+00:00'),
      completed_at: '2026-12-17T23:59:00+00:00',
    },
    booking(20_000, 'completed', '2026-12-16T10:00:00+00:00'),
    booking(99_000, 'escrow_held', '2026-12-23T01:00:00+00:00'),
  ];
  const review = { id: 'r1', rating: 4, comment: null, created_at: '', reviewer: { username: 'thandi' } };
  const stats = providerStats(bookings, [review, { ...review, rating: 5, reviewer: null }], null, now);
  expect(stats).toMatchObject({
    totalEarnings: 450.5,
    totalBookings: 4,
    completedCount: 3,
    avgRating: '4.5',
    reviewCount: 2,
    recentReviews: [{ username: 'thandi' }, { username: null }],
    serviceType: 'General',
    isAvailable: false,
  });
  expect(stats.earningsChart.map(({ value }) => value)).toEqual([0, 100, 0, 0, 0, 0, 150.5]);
  expect(stats.earningsChart[6].tick).toBe('We');
  expect(providerStats([], [], { service_type: 'DJ', available: true, is_complete: true }).avgRating).toBe(
    '0.0',
  );
});

test('countWeekdays starts on Monday', () =>
  expect(countPerWeekday(['2026-12-20T12:00', '2026-12-21T12:00', '2026-12-20T08:00'])).toEqual([
    1, 0, 0, 0, 0, 0, 2,
  ]));

test('lists each person with an active Touch Down once', () => {
  const at = '2026-12-23T10:00:00+00:00';
  const actor = (id: string) => ({ id, username: id, avatar_url: null, is_online: false, last_seen: null });
  const event = { id: 'e' } as Parameters<typeof summarizeCrewActivity>[0][0]['event'];
  const { liveNow, activity } = summarizeCrewActivity(
    [
      { kind: 'checkin', at, expires_at: '2026-12-23T14:00:00+00:00', actor: actor('out'), event },
      { kind: 'checkin', at, expires_at: '2026-12-23T11:00:00+00:00', actor: actor('gone'), event },
      {
        kind: 'checkin',
        at: '2026-12-23T09:30:00+00:00',
        actor: actor('out'),
        event: { ...event!, id: 'f' },
      },
      { kind: 'checkin', at: '2026-12-23T08:59:00+00:00', actor: actor('left'), event },
      { kind: 'vibe', at: '2026-12-23T11:00:00+00:00', actor: actor('fan'), event },
      { kind: 'vibe', at, actor: actor('nowhere'), event: null },
    ],
    3,
    now,
  );
  expect(liveNow.map(({ actor, event }) => [actor.id, event.id])).toEqual([['out', 'e']]);
  expect(activity.map(({ id }) => id)).toEqual([
    'vibe-fan-e-2026-12-23T11:00:00+00:00',
    `checkin-out-e-${at}`,
    `checkin-gone-e-${at}`,
  ]);
});

test.each([
  ['Soccer', 'player_of_tournament'],
  ['DJ', 'best_performance'],
  ['esports', 'best_project'],
  ['comedy', 'participant_of_year'],
  [null, 'participant_of_year'],
])('award categories for %s start with %s', (category, key) =>
  expect(AwardManager.getCategoriesForEvent(category)[0].key).toBe(key),
);
