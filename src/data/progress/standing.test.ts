import { computeStreak, computeUnlocked } from './doorStreak';
import { weekStats } from './hostWeek';
import { getTier, toIntegrityScore } from './integrity';

const at = (...moments: string[]) =>
  moments.map((moment, id) => ({
    id: String(id),
    created_at: `${moment}+02:00`,
    city: null as string | null,
  }));

test.each([
  ['none', [], 0],
  ['a Friday and the Saturday after it', ['2023-03-03T21:00', '2023-03-04T21:00'], 2],
  ['one week', ['2023-01-01T21:00', '2023-01-06T23:59'], 1],
  ['a gap', ['2026-03-14T20:00', '2026-03-07T20:00', '2026-02-21T20:00'], 2],
  ['Fridays, once after midnight', ['2026-03-20T23:00', '2026-03-14T00:30', '2026-03-06T23:00'], 3],
  [
    'through the new year',
    ['2026-01-10T22:00', '2026-01-03T22:00', '2025-12-31T23:00', '2025-12-20T22:00'],
    4,
  ],
])('computeStreak: %s', (_, moments, streak) => expect(computeStreak(at(...moments))).toBe(streak));

test('unlocks badges for events, late nights and cities', () => {
  const nightVisits = at(...Array(5).fill('2026-03-07T03:59'));
  const early = at(...Array(5).fill('2026-03-07T04:00'));
  const unlocked = (rows: ReturnType<typeof at>) =>
    computeUnlocked(rows, 1).flatMap(({ id, unlocked }) => (unlocked ? [id] : []));
  expect(unlocked(nightVisits)).toEqual(['first_yolv', 'night_owl']);
  expect(unlocked([...nightVisits.slice(1), ...early])).toEqual(['first_yolv']);
  const cities = ['Durban', 'Cape Town', 'Durban', '', null, 'Soweto'];
  expect(unlocked(early.concat(early).map((row, i) => ({ ...row, city: cities[i] })))).toEqual([
    'first_yolv',
    'social_magnet',
    'explorer',
  ]);
});

test.each([
  [39, 39, 'Bronze'],
  [39.5, 40, 'Silver'],
  [65, 65, 'Silver'],
  [85.4, 85, 'Gold'],
  [86, 86, 'Platinum'],
  [140, 100, 'Platinum'],
  [-3, 0, 'Bronze'],
  [null, 0, 'Bronze'],
])('an integrity score of %s is shown as %d, %s', (given, shown, tier) => {
  expect(toIntegrityScore(given)).toBe(shown);
  expect(getTier(toIntegrityScore(given)).name).toBe(tier);
});

test('weekStats sorts the days from Monday', () => {
  // The 23rd is a Wednesday.
  const week = [17, 18, 19, 20, 21, 22, 23].map((day) => ({
    day: `2026-12-${day}`,
    rsvps: day === 20 ? 3 : 0,
    vibes: day === 23 ? 1 : 0,
  }));
  expect(weekStats(week)).toMatchObject({ total: 4, rsvps: 3, dailyVibes: '0.1', rsvpRate: '75%' });
  expect(weekStats(week).days.map(({ day, count }) => `${day.slice(8)}: ${count}`)).toEqual([
    '21: 0',
    '22: 0',
    '23: 1',
    '17: 0',
    '18: 0',
    '19: 0',
    '20: 3',
  ]);
  expect(weekStats(week).days.findIndex(({ isToday }) => isToday)).toBe(2);
});
