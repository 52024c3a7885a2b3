import { detectSceneLevelUp } from './levelUp';
import { findMemories } from './memories';
import { buildVibePassport } from './passport';
import { buildTouchDownStreak, weekIndex } from './streak';
import { buildWrapped, buildWrappedShareText, countNightsByMonth, recapYearOf, topOf } from './wrapped';

const at = (moment: string) => Date.parse(moment);
const nights = (venue_name: string, times: number, more = {}) => Array(times).fill({ venue_name, ...more });

test('ranks venues by visits, then by name, and skips invalid entries', () => {
  const entries = [
    ...nights(' Zebra ', 2, { city: 'Soweto', category: 'music' }),
    ...nights('Zebra', 1, { city: 'Durban' }),
    ...nights('apple', 2, { city: 'Pretoria' }),
    ...nights('Bar', 2, { city: '  ' }),
    { venue_name: 7 as never, checked_in_at: 'never' },
    null,
  ];
  expect(buildVibePassport(entries)).toEqual({
    totalTouchDowns: 9,
    venues: [
      { name: 'Zebra', count: 3 },
      { name: 'apple', count: 2 },
      { name: 'Bar', count: 2 },
    ],
    cities: [
      { name: 'Pretoria', count: 2 },
      { name: 'Soweto', count: 2 },
      { name: 'Durban', count: 1 },
    ],
    scenes: [{ name: 'music', count: 2 }],
    regulars: [{ name: 'Zebra', count: 3 }],
    badges: [
      { key: 'first_touchdown', label: 'First Touch Down' },
      { key: 'globetrotter', label: 'Globetrotter · 3 cities' },
    ],
  });
  expect(buildVibePassport(undefined)).toMatchObject({ totalTouchDowns: 0, badges: [], regulars: [] });
});

// 01:30 in Johannesburg is still the previous day in UTC.
test('finds visits on this date in earlier years, newest first', () => {
  const now = at('2026-03-07T20:00Z');
  const memories = findMemories(
    [
      { checked_in_at: '2024-03-07T20:00Z', title: '  ', venue_name: '', city: '' },
      { checked_in_at: '2025-03-06T23:30Z', title: ' Jazz ', venue_name: 'Cellar', city: 'Durban' },
      { checked_in_at: '2025-03-07T22:30Z', title: 'A day late' },
      { checked_in_at: '2026-03-07T18:00Z', title: 'Today' },
      { checked_in_at: 'never' },
      {},
      null,
    ],
    now,
  );
  expect(memories).toEqual([
    {
      yearsAgo: 1,
      when: '1 year ago today',
      title: 'Jazz',
      venue: 'Cellar',
      city: 'Durban',
      date: '2025-03-06T23:30:00.000Z',
    },
    {
      yearsAgo: 2,
      when: '2 years ago today',
      title: 'a Yolv',
      venue: null,
      city: null,
      date: '2024-03-07T20:00:00.000Z',
    },
  ]);
});

const WEEKS = (...weeks: number[]) => weeks.map((week) => at('1970-01-05T12:00Z') + week * 7 * 86_400_000);
test.each([
  ['nothing', [], 20, [0, 0], 'Your next night out starts a streak'],
  ['this week and last week', [19, 20], 20, [2, 2], '🔥 2 weekends running'],
  [
    'the last two weeks, not this one',
    [18, 19],
    20,
    [2, 2],
    '🔥 2 weekends running — keep it alive this weekend',
  ],
  ['the first night out', [20], 20, [1, 1], 'You started a streak — nice'],
  ['one night out last week', [19], 20, [1, 1], 'One more weekend keeps it going'],
  ['one night out two weeks ago', [18], 20, [0, 1], 'Your next night out starts a streak'],
  ['a gap', [10, 11, 13, 14, 15, 15], 20, [0, 3], 'Your next night out starts a streak'],
])('calculates the streak for %s', (_, weeks, now, [current, longest], message) =>
  expect(buildTouchDownStreak([...WEEKS(...weeks), null, 'never'], WEEKS(now)[0])).toMatchObject({
    current,
    longest,
    alive: current > 0,
    message,
  }),
);
test('counts early Monday morning in Johannesburg as the weekend', () =>
  expect(weekIndex(at('2026-03-09T01:00+02:00'))).toBe(weekIndex(at('2026-03-07T20:00+02:00'))));

test.each([
  ['on New Year’s Day', '2027-01-01T00:30+02:00', 2026],
  ['until the end of January', '2027-01-31T23:00+02:00', 2026],
  ['not in February', '2027-02-01T00:30+02:00', 2027],
  ['only if it has check-ins', '2028-01-01T12:00+02:00', 2028],
])('chooses the year of the recap: last year %s', (_, now, year) =>
  expect(recapYearOf([{ checked_in_at: '2026-03-07T20:00Z' }, null], at(now))).toBe(year),
);

test('builds the recap from Touch Downs in the local year', () => {
  const now = at('2026-06-01T12:00Z');
  const year = [
    { checked_in_at: '2025-12-31T22:30Z', venue: 'alley', city: 'Soweto', scene: 'jazz' },
    { checked_in_at: '2026-03-07T20:00Z', venue: 'Zoo', scene: 'jazz' },
    { checked_in_at: '2026-03-08T20:00Z', title: 'Picnic' },
    { checked_in_at: '2026-01-08T20:00Z' },
    { checked_in_at: '2025-12-31T20:00Z', venue: 'Last year' },
    null,
  ];
  const wrapped = buildWrapped(year, now);
  expect(wrapped).toEqual({
    year: 2026,
    total: 4,
    venueCount: 3,
    cityCount: 1,
    sceneCount: 1,
    topVenue: { name: 'Picnic', count: 1 },
    topScene: { name: 'jazz', count: 2 },
    topCity: { name: 'Soweto', count: 1 },
    busiestMonth: { name: 'Jan', count: 2 },
    headline: '4 verified nights out in 2026',
  });
  expect(countNightsByMonth(year, 2026)).toEqual([2, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  expect(buildWrapped(year, now, { year: 2025 }).headline).toBe('1 verified night out in 2025');
  expect(buildWrappedShareText(wrapped, { url: 'https://x.test' })).toBe(
    [
      '🌃 My 2026 Nightlife Wrapped',
      '🔥 4 verified nights out',
      '📍 3 venues · 1 city',
      '🏠 Home base: Picnic',
      '🎶 Scene: jazz',
      '— real nights, verified on Dav Orozo',
      'https://x.test',
    ].join('\n'),
  );
  const blank = buildWrapped([], now);
  expect(blank).toMatchObject({ topVenue: null, busiestMonth: null });
  expect(blank.headline).toBe('Your 2026 is a blank page — go write it');
  expect(buildWrappedShareText(blank, { url: 'https://x.test' })).toBe(
    'Starting my 2026 on Dav Orozo — real nights, verified.\nhttps://x.test',
  );
});
test('resolves ties by character code', () =>
  expect(
    topOf(
      new Map([
        ['a', 2],
        ['Z', 2],
        ['b', 1],
      ]),
    ),
  ).toEqual({ name: 'Z', count: 2 }));

test('reports a trending regular venue once, under its stored name', () =>
  expect(
    detectSceneLevelUp(
      [
        'Roof',
        { name: ' Old Foundry ', count: 4 },
        { name: 'old foundry', visits: 9 },
        { name: 'Zoo', visits: 'x' },
        null,
      ],
      ['OLD FOUNDRY', 'zoo', 'roof', '', null],
    ),
  ).toEqual([
    {
      venue: ' Old Foundry ',
      visits: 4,
      message: ' Old Foundry  is trending — a spot you helped build',
    },
    { venue: 'Roof', visits: 0, message: 'Roof is trending — a spot you helped build' },
    { venue: 'Zoo', visits: 0, message: 'Zoo is trending — a spot you helped build' },
  ]));
