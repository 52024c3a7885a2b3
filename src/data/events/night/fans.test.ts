import { DAY_MS, HOUR_MS } from '../../../core/time/time';
import {
  applyBurstGuard,
  fidelityScore,
  loyaltyTier,
  reciprocityBracket,
  reciprocityScore,
} from '../fidelity';
import { aggregatePosterInsights } from '../posterInsights';
import { fanTier, isAnonCheckin, periodStart, rankSuperfans } from './superfans';

const now = Date.parse('2026-12-23T21:30:00Z'); // 11:30 p.m. in Johannesburg
const ago = (days: number) => new Date(now - days * DAY_MS).toISOString();

test.each([
  [0, 1, 10, 'Supporter'],
  [0, 3, 30, 'Real One'],
  [0, 6, 60, 'Day One'],
  [58, 1, 8, 'Supporter'],
  [59, 1, 7.97, 'New Energy'],
  [180, 1, 5, 'New Energy'],
  [360, 1, 2.5, 'New Energy'],
  [-1, 1, 0, 'New Energy'],
])('a Touch Down %s days ago, %s times, scores %s: %s', (days, times, score, label) => {
  const signals = Array.from({ length: times }, () => ({ type: 'touchdown', at: ago(days) }));
  expect(fidelityScore(signals, { now })).toBe(score);
  expect(loyaltyTier(score).label).toBe(label);
});

test('counts thirty actions per type and hour', () => {
  const at = (time: string, type = 'touchdown') => ({ type, at: `2026-12-23T${time}:00Z` });
  const burst = Array.from({ length: 31 }, () => at('21:30'));
  expect(fidelityScore(burst, { now })).toBe(300);
  expect(applyBurstGuard(burst).map(({ _guarded }) => !!_guarded)).toEqual([...Array(30).fill(false), true]);
  const twoHours = [...burst.slice(1).map(() => at('10:59')), ...burst.slice(1).map(() => at('11:00'))];
  expect(applyBurstGuard(twoHours).some(({ _guarded }) => _guarded)).toBe(false);
  expect(fidelityScore([at('soon'), at('21:30', 'wave')], { now })).toBe(0);
  expect(fidelityScore([{ type: 'touchdown', at: ago(90) }], { now, halfLifeDays: 90 })).toBe(5);
});

test.each([
  [{}, 50, 'Gives Back'],
  [{ freeEvents: 1 }, 100, 'Community Partner'],
  [{ paidEvents: 1 }, 0, 'Eats Alone'],
  [{ hostEngagementsBack: 1000, paidEvents: 50 }, 33, 'Mostly Takes'],
  [{ freeEvents: 2, paidEvents: 3 }, 50, 'Gives Back'],
])('reciprocityScore: %j is %s of 100, "%s"', (input, score, label) => {
  expect(reciprocityScore(input)).toBe(score);
  expect(reciprocityBracket(score).label).toBe(label);
});

test('starts months and years at local midnight', () => {
  expect([periodStart('month', now), periodStart('year', now), periodStart('all', now)]).toEqual([
    Date.parse('2026-11-30T22:00Z'),
    Date.parse('2025-12-31T22:00Z'),
    0,
  ]);
  expect([1, 2, 3, 5].map(fanTier)).toEqual(['newcomer', 'regular', 'true_fan', 'superfan']);
  expect([{ identity_mode: 'GHOST' }, { identity_mode: 'Incognito' }, {}, null].map(isAnonCheckin)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

describe('rankSuperfans', () => {
  const events = ['a', 'b', 'c', 'd', 'e'].map((id, index) => ({
    id,
    event_date: index ? '2026-11-01' : null,
  }));
  const visit = (user_id: string, event_id: string, days = 1, identity_mode?: string) => ({
    user_id,
    event_id,
    checked_in_at: ago(days),
    identity_mode,
  });

  test('sorts by loyalty and excludes hidden guests', () => {
    const { fans, ...totals } = rankSuperfans({
      events,
      checkins: [
        visit('once', 'a'),
        ...events.map(({ id }) => visit('always', id)),
        visit('twice', 'a', 2),
        visit('twice', 'a', 2),
        visit('both', 'a', 2),
        visit('both', 'b', 2),
        visit('hidden', 'a', 1, 'Ghost'),
        visit('elsewhere', 'z'),
        { ...visit('never', 'a'), checked_in_at: 'soon' },
      ],
      profiles: new Map([['always', { id: 'always', username: 'thandi', avatar_url: null }]]),
      now,
      limit: 3,
    });
    expect(totals).toEqual({ period: 'all', totalFans: 4, superfans: 1, trueFans: 0 });
    expect(fans).toMatchObject([
      { userId: 'always', username: 'thandi', tier: 'superfan', sharePct: 100, dueForReward: true },
      { userId: 'both', username: null, tier: 'regular', sharePct: 40, dueForReward: false },
      { userId: 'twice', checkins: 2, events: 1, sharePct: 20 },
    ]);
  });

  test("calculates the share from the month's events, or from all", () => {
    const share = (more: typeof events) =>
      rankSuperfans({ events: [...events, ...more], checkins: [visit('fan', 'a')], period: 'month', now })
        .fans[0].sharePct;
    expect([share([]), share([{ id: 'f', event_date: '2026-12-24' }])]).toEqual([20, 100]);
    expect(rankSuperfans({ period: 'month' })).toEqual({
      period: 'month',
      totalFans: 0,
      superfans: 0,
      trueFans: 0,
      fans: [],
    });
  });
});

describe('aggregatePosterInsights', () => {
  const by = (user_id: string, times = 1, at = now) =>
    Array.from({ length: times }, () => ({ user_id, created_at: at }));

  test('marks fans who came, acted twice or did a lot', () => {
    const { topFans, realFanCount, totals } = aggregatePosterInsights({
      likes: [...by('three', 3), ...by('four', 4), ...by('both')],
      reactions: by('both'),
      checkins: [...by('came'), { user_id: 'ghost', identity_mode: 'ghost' }],
      views: [{ user_id: 'three', view_count: 0 }, { user_id: 'three', view_count: 4 }, { user_id: null }],
      now,
      limit: 3,
    });
    expect(topFans.map(({ userId, score, isRealFan }) => [userId, score, isRealFan])).toEqual([
      ['four', 4, true],
      ['came', 3, true],
      ['three', 3, false],
    ]);
    expect(realFanCount).toBe(3);
    expect(totals).toEqual({ likes: 8, reactions: 1, touchdowns: 2, views: 6, reach: 1, fans: 4 });
  });

  test('counts the likes of fourteen local days', () => {
    const midnight = Date.parse('2026-12-22T22:00Z');
    const likes = [midnight, midnight - 13 * DAY_MS, midnight - 13 * DAY_MS - HOUR_MS, now + DAY_MS].flatMap(
      (at) => by('fan', 1, at),
    );
    const { likesOverTime } = aggregatePosterInsights({ likes, now });
    expect(likesOverTime).toHaveLength(14);
    expect(likesOverTime.filter(({ count }) => count)).toEqual([
      { date: '2026-12-10', count: 1 },
      { date: '2026-12-23', count: 1 },
    ]);
  });
});
