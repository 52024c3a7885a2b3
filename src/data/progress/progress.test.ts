import { HOUR_MS } from '../../core/time/time';
import { contributionRate } from '../economy/vibeEconomyEngine';
import { capacityStatusOf } from '../events/door/capacityManager';
import {
  type BehaviorInput,
  cohortPercentile,
  computeTrend,
  createBehaviorReport,
  decayWeightedScore,
} from '../ranking/behavior';
import { AuraService } from './auraService';
import { GamificationEngine } from './gamificationEngine';
import { LevelManager } from './levelManager';

test.each([
  [0, 1],
  [49, 1],
  [50, 2],
  [199, 2],
  [200, 3],
  [1_000_000, 100],
])('calculateLevel: %d points are level %d', (xp, level) =>
  expect(LevelManager.calculateLevel(xp)).toBe(level),
);

test.each([
  [99, 'Novice Raroz'],
  [100, 'Local Regular'],
  [499, 'Local Regular'],
  [500, 'Neighborhood Legend'],
])('getReputationStatus: %d coins are "%s"', (coins, title) =>
  expect(GamificationEngine.getReputationStatus(coins)).toBe(title),
);

test.each([
  [
    ['Art', 'Music'],
    ['#8b5cf6', '#00f2ff'],
  ],
  [
    ['Sports', 'Tech'],
    ['#00f2ff', '#06b6d4'],
  ],
  [['nightlife'], ['#ef4444', '#00f2ff']],
  [[], ['#00f2ff', '#00f2ff']],
])('getAuraGradients for %j', (interests, colours) =>
  expect(AuraService.getAuraGradients(interests)).toEqual(colours),
);

test.each([
  [3, 0, { direction: 'up', delta: 3, pct: 100 }],
  [2, 4, { direction: 'down', delta: -2, pct: -50 }],
  [4, 3, { direction: 'up', delta: 1, pct: 33 }],
  [2, 2, { direction: 'flat', delta: 0, pct: 0 }],
  [0, 0, { direction: 'flat', delta: 0, pct: 0 }],
])('computeTrend: %d actions after %d', (thisWeek, lastWeek, trend) =>
  expect(computeTrend(thisWeek, lastWeek)).toEqual(trend),
);

test.each([
  [50, [10, 50, 90], { percentile: 33, label: 'below average' }],
  [5, [10, 50, 90], { percentile: 0, label: 'bottom 25%' }],
  [99, [10, 50, 90], { percentile: 100, label: 'top 10%' }],
  [60, [10, 20, 50, 90], { percentile: 75, label: 'top 25%' }],
  [7, [], { percentile: 50, label: 'average' }],
])('cohortPercentile: %d among %j', (value, sample, cohort) =>
  expect(cohortPercentile(value, sample)).toEqual(cohort),
);

test('halves the weight of an action every 3.5 days', () => {
  const now = Date.UTC(2026, 11, 23);
  expect(
    decayWeightedScore([now, now - 84 * HOUR_MS, new Date(now - 168 * HOUR_MS).toISOString()], now),
  ).toBeCloseTo(1.75);
});

describe('createBehaviorReport', () => {
  const now = Date.UTC(2026, 11, 23);
  const none = { rsvps: 0, vibes: 0, touchdowns: 0, echoes: 0, events: 0 };
  const report = (input: Partial<BehaviorInput>) =>
    createBehaviorReport({
      profile: {},
      thisWeek: none,
      lastWeek: none,
      timestamps: [],
      sample: [],
      now,
      ...input,
    });

  test('lists missing profile fields first for a new user', () => {
    expect(report({})).toEqual({
      insight: 'No activity this week. Touch down, RSVP or send a Vibe, and it shows here.',
      tips: [
        'Add a profile photo — vibers with photos get 3× more profile visits.',
        'Write a short bio so others know what Zuzez you live for.',
        'Set your interests to unlock personalised feed ranking.',
        'Highest return this week: Touch Down at an event (25 pts/action).',
      ],
      next_milestone: '101 pts to Elite Raroz',
      trend: { direction: 'flat', delta: 0, pct: 0 },
      cohort: { percentile: 50, label: 'average' },
      decay_score: 0,
      action_roi: [
        { action: 'Touch Down at an event', pts_per_action: 25 },
        { action: 'Post a Yolv', pts_per_action: 15 },
        { action: 'RSVP to upcoming Zuzez', pts_per_action: 5 },
      ],
    });
  });

  test.each([
    [0.5, 'Low engagement momentum this week (1 action). A little each week counts more than one burst.'],
    [
      1,
      "1 actions this week (↓ down 50% vs last week). You're in the mix — push one more action to hit the momentum threshold.",
    ],
    [3, "Strong week — decay-weighted momentum of 3.0. You're in the average of all vibers right now."],
  ])('describes a momentum of %d', (momentum, insight) => {
    const timestamps = momentum < 1 ? [now - 84 * HOUR_MS] : Array(momentum).fill(now);
    const weeks = { thisWeek: { ...none, rsvps: 1 }, lastWeek: { ...none, vibes: 2 } };
    expect(report({ ...weeks, timestamps }).insight).toBe(insight);
  });

  test('describes rank, streak and next milestone of an active user', () => {
    const profile = {
      avatar_url: 'a',
      bio: 'b',
      interests: ['Music'],
      vibe_score: 450.25,
      current_streak: 5,
      followers_count: 12,
    };
    const busy = { rsvps: 2, vibes: 5, touchdowns: 1, echoes: 0, events: 1 };
    const { tips, next_milestone } = report({
      profile,
      thisWeek: busy,
      lastWeek: { ...none, vibes: 20 },
      sample: [400, 600, 700, 800, 900],
    });
    expect(next_milestone).toBe('51 pts to Royal Raroz');
    expect(tips).toEqual([
      'Your activity dropped 55% vs last week. A single RSVP or Touch Down will reverse the trend.',
      "You're in the bottom 25% of vibers. The gap to the top 50% is 250 pts.",
      '5-day streak — 2 more days to unlock the Loyal Raroz badge.',
    ]);
  });
});

test.each([
  ['a member without equity', 0, 50, 0.0375],
  ['a royal with exactly 1000 equity', 1000, 50, 0.01875],
  ['a royal with over 1000 equity', 1001, 100, 0.02],
  ['a royal with over 10000 equity', 10_001, 100, 0.0375],
])('contributionRate for %s', (_, equity, sis, rate) => {
  const isRoyal = equity >= 1000;
  expect(contributionRate({ isRoyal, tier: isRoyal ? 'Sovereign' : 'Raroz', equity, sis })).toBeCloseTo(
    rate,
    10,
  );
});

test.each([
  [
    'full',
    { max_attendees: 100, going: 100 },
    { hasLimit: true, isSoldOut: true, spotsLeft: 0, capacity: 100 },
  ],
  [
    'overfull',
    { capacity: 100, going: 120 },
    { hasLimit: true, isSoldOut: true, spotsLeft: 0, capacity: 100 },
  ],
  [
    'marked as sold out',
    { capacity: 9, is_sold_out: true },
    { hasLimit: true, isSoldOut: true, spotsLeft: 9, capacity: 9 },
  ],
  [
    'two limits',
    { max_attendees: 5, capacity: 9, going: 1 },
    { hasLimit: true, isSoldOut: false, spotsLeft: 4, capacity: 5 },
  ],
  ['no limit', {}, { hasLimit: false, isSoldOut: false, spotsLeft: null }],
  [
    'marked as sold out, without a limit',
    { is_sold_out: true },
    { hasLimit: false, isSoldOut: true, spotsLeft: null },
  ],
])('capacityStatusOf: %s', (_, event, status) =>
  expect(
    capacityStatusOf({ max_attendees: 0, capacity: null, is_sold_out: false, going: 0, ...event }),
  ).toEqual(status),
);
