import { describeMatch } from './describeMatch';
import { kickoffLabel } from './kickoffLabel';
import { luminance } from './luminance';
import { type MatchCard, parseMatchCard, visibleMatchOf } from './parseMatchCard';

const card = { home: { name: 'Stars' }, away: { name: 'Harbour' } };

test.each([
  [null, null],
  ['', null],
  ['{home', null],
  ['7', null],
  [{ home: {} }, null],
  [{ home: { name: { en: 'Stars' } }, away: {} }, null],
  [JSON.stringify(card), card],
  [card, card],
])('parseMatchCard(%j)', (value, expected) => expect(parseMatchCard(value)).toEqual(expected));

test.each([
  ['live', '2026-03-01T18:00', 'live', 1],
  ['live', '2026-03-02T09:00', null, 1],
  ['live', '2026-02-28T18:00', null, null], // postponed until tomorrow
  ['live', '2026-03-02T09:00', null, null, 'cancelled'],
  ['completed', '2026-03-02T09:00', 'completed', 1],
])(
  'a %s match at %s is shown as %s with score %s',
  (status, now, expectedStatus, score, eventStatus = 'published') => {
    const day = { event_date: '2026-03-01', event_time: '10:00', end_time: '17:00', status: eventStatus };
    const event = { ...day, match_card: { ...card, status, home_score: 1, away_score: 0 } };
    const match = visibleMatchOf(event as unknown as Parameters<typeof visibleMatchOf>[0], new Date(now));
    expect(match).toMatchObject({ status: expectedStatus, home_score: score });
  },
);

describe('kickoffLabel', () => {
  beforeEach(() => jest.useFakeTimers({ now: new Date(2026, 2, 6, 14, 0) }));
  afterEach(() => jest.useRealTimers());
  const seconds = (s: number) => new Date(Date.now() + s * 1000).toISOString();

  test.each([
    [-5, null],
    [20, 'Starts in 0m'],
    [90, 'Starts in 2m'],
    [59 * 60 + 40, 'Starts in 1h 0m'],
    [61 * 60, 'Starts in 1h 1m'],
    [11 * 3600 + 59 * 60, 'Starts in 11h 59m'],
    [13 * 3600, expect.stringMatching(/^Sat 0?3:00/)],
  ])('%d seconds before the start: %s', (secondsAhead, expected) =>
    expect(kickoffLabel(seconds(secondsAhead), new Date())).toEqual(expected),
  );

  test('handles matches later today and missing times', () => {
    jest.setSystemTime(new Date(2026, 2, 6, 6, 0));
    expect(kickoffLabel(seconds(13 * 3600), new Date())).toMatch(/^Today 0?7:00|^Today 19:00/);
    expect(kickoffLabel('soon', new Date())).toBeNull();
    expect(kickoffLabel('+275760-09-13T00:00:00.000Z', new Date())).toBeNull();
    expect(kickoffLabel(null, new Date())).toBeNull();
  });
});

test.each([
  ['#fff', 1],
  ['#000000', 0],
  ['red', 0.5],
  ['#12', 0.5],
  [undefined, 0.5],
])('luminance(%s)', (color, expected) => expect(luminance(color)).toBeCloseTo(expected));

const pens = { home_score_pens: 4, away_score_pens: 3 };
test.each<[Partial<MatchCard>, Partial<ReturnType<typeof describeMatch>>]>([
  [
    { home_score: 0, away_score: 0, status: 'live' },
    { pill: 'LIVE', score: '0 – 0', penalties: null, spoken: 'Match: Stars 0, Harbour 0, live' },
  ],
  [
    { home_score: 1, away_score: 1, status: 'completed', ...pens },
    { pill: 'FT', penalties: '(4–3 pens)', spoken: 'Match: Stars 1, Harbour 1, full time' },
  ],
  [
    { home_score: 1, away_score: 0, status: '__proto__' },
    { pill: '', score: '1 – 0' },
  ],
  [
    { home_score: 2, status: 'scheduled', ...pens },
    { pill: '', score: null, penalties: null, spoken: 'Upcoming match: Stars versus Harbour' },
  ],
])('describeMatch(%j)', (state, expected) =>
  expect(describeMatch({ ...card, ...state }, null)).toMatchObject(expected),
);
