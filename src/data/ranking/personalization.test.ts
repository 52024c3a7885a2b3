/*
 * Checks the calculations behind the personal ranking without a backend: dates of recurring
 * events, the taste profile, route scores, audience matching and the merged agenda. Most cases are
 * tables in which a row gives the input and the expected result. Dates are passed in, so the
 * outcome doesn't depend on the day of the run. The expected numbers follow from one another: the
 * profile turns activity into weights, and route scores and agenda entries compare events with
 * such a profile.
 */
import { computeNextOccurrence, generateOccurrences } from '../events/occurrences';
import type { Event } from '../records';
import { describeTargetReason, isInAudience } from './audienceMatch';
import { buildPersonalAgenda } from './personalCalendar';
import { buildRouteReason, hourWeights, routeScore } from './routeScore';
import { buildDeepProfile, cosineSim, softmax, type TasteActivity } from './tasteProfile';

// Days are local: 22:30 UTC on 9 January already counts as the 10th. A monthly event on the 31st
// moves to 28 February but returns to 31 March, so the shorter month doesn't shift later dates.
// The interval of 5 has no effect on the yearly event. With an end on 12 January, the weekly dates
// 2 and 9 January are past and the 16th is too late, hence null. Custom dates may be unsorted, and
// a past one is returned if none is left.
test.each([
  ['daily', { event_date: '2026-01-01' }, '2026-01-10', '2026-01-10'],
  ['daily', { event_date: '2026-01-01' }, '2026-01-09T22:30Z', '2026-01-10'],
  ['daily', { event_date: '2026-01-01', recurrence_interval: 3 }, '2026-01-09', '2026-01-10'],
  ['weekly', { event_date: '2026-01-02', recurrence_interval: 2 }, '2026-01-10', '2026-01-16'],
  ['weekly', { event_date: '2026-03-02' }, '2026-01-10', '2026-03-02'],
  ['monthly', { event_date: '2026-01-31' }, '2026-02-01', '2026-02-28'],
  ['monthly', { event_date: '2026-01-31' }, '2026-03-01', '2026-03-31'],
  ['annually', { event_date: '2024-02-29', recurrence_interval: 5 }, '2026-01-10', '2026-02-28'],
  ['weekly', { event_date: '2026-01-02', recurrence_end_date: '2026-01-12' }, '2026-01-10', null],
  ['custom', { recurrence_dates: ['2026-05-01', '2026-02-01', '2026-01-01'] }, '2026-01-10', '2026-02-01'],
  ['custom', { recurrence_dates: ['2025-02-01', '2025-01-01'] }, '2026-01-10', '2025-02-01'],
  ['custom', {}, '2026-01-10', null],
  ['now and then', { event_date: '2026-01-02' }, '2026-01-10', '2026-01-02'],
  ['daily', {}, '2026-01-10', '2026-01-10'],
])('returns the next %s date of %j on %s', (recurrence_type, event, now, next) =>
  expect(computeNextOccurrence({ recurrence_type, ...event }, now)).toBe(next),
);

// Both ends of the period and the end date of a series are inclusive. Counting starts at the
// event's own date even if that lies before the period: from 26 December, every second week gives
// 9 and 23 January and 6 February.
test.each([
  ['once', { event_date: '2026-01-15' }, ['2026-01-15']],
  ['once, outside the period', { event_date: '2027-01-15' }, []],
  ['on its next date', { next_occurrence: '2026-06-01' }, ['2026-06-01']],
  [
    'on chosen days',
    { is_recurring: true, recurrence_type: 'custom', recurrence_dates: ['2025-12-31', '2026-03-04'] },
    ['2026-03-04'],
  ],
  [
    'every second week until it ends',
    {
      is_recurring: true,
      recurrence_type: 'weekly',
      recurrence_interval: 2,
      event_date: '2025-12-26',
      recurrence_end_date: '2026-02-06',
    },
    ['2026-01-09', '2026-01-23', '2026-02-06'],
  ],
  [
    'every month',
    { is_recurring: true, recurrence_type: 'monthly', event_date: '2026-01-15' },
    Array.from({ length: 12 }, (_, month) => `2026-${String(month + 1).padStart(2, '0')}-15`),
  ],
])('generates the dates of an event that takes place %s', (_, event, dates) =>
  expect(generateOccurrences(event, '2026-01-01', '2026-12-31').map((o) => o.occurrence_date)).toEqual(dates),
);

// The two years have 730 days, so the limit applies and not the end of the period.
test('limits an endless daily schedule to 501 dates', () => {
  const daily = { is_recurring: true, recurrence_type: 'daily', event_date: '2026-01-01' };
  expect(generateOccurrences(daily, '2026-01-01', '2027-12-31')).toHaveLength(501);
});

test('compares and normalizes vectors', () => {
  // The product is 2 and the lengths are √2 and 2, which gives 2 / (2 · √2) ≈ 0.707.
  expect(cosineSim({ a: 1, b: 1 }, { b: 2 })).toBeCloseTo(Math.SQRT1_2);
  expect(cosineSim({ a: 1 }, {})).toBe(0);
  // The exponentials are 1, 1 and 2, so the shares are a quarter, a quarter and a half.
  expect(softmax([0, 0, Math.log(2)]).map((share) => Number(share.toFixed(4)))).toEqual([0.25, 0.25, 0.5]);
  expect(softmax([])).toEqual([]);
  const lateWeights = hourWeights('23:00');
  // The weights continue past midnight and fall more slowly after the start than before it: one
  // hour later counts 0.7, one hour earlier 0.4.
  expect([22, 23, 0, 1, 2].map((hour) => lateWeights[hour])).toEqual([0.4, 1, 0.7, 0.4, 0]);
});

describe('buildDeepProfile', () => {
  const now = new Date('2026-12-23T12:00:00Z');
  const none: TasteActivity = { rsvps: [], vibes: [], visits: [], saved: [], views: [], profile: null };
  // Fills the missing kinds of activity with empty lists, so a test names just the ones it is
  // about.
  const taste = (activity: Partial<TasteActivity>) => buildDeepProfile('me', { ...none, ...activity }, now);

  test('returns neutral values without any activity', () => {
    const { hour_buckets, day_buckets, ...stats } = taste({});
    // The set has two members if each hour has the same share and each day too. No activity means
    // no preferred time.
    expect(new Set([...hour_buckets, ...day_buckets])).toEqual(new Set([1 / 24, 1 / 7]));
    expect(stats).toMatchObject({
      category_vector: {},
      price_ceiling: 200,
      avg_distance_km: 15,
      social_mode: 'mixed',
      completion_rate: 0.5,
      rsvp_cancel_rate: 0.1,
      engagement_velocity: 1,
      profile_confidence: 0,
      cohort_tags: [],
    });
  });

  // Covers the weights per action and the figures derived from them. The older "maybe" adds
  // nothing to music, and a saved entry whose event is null must not break the calculation.
  test('weights actions by effort', () => {
    const created_at = '2026-12-13T12:00:00Z';
    const going = (price_min: number, count: number) => ({
      status: 'going',
      created_at,
      events: { category: 'music', categories: ['jazz'], price_min, event_date: '2026-12-15', going: count },
    });
    const visit = (city: string) => ({
      created_at,
      events: { category: 'food', city, lat: -26.2, lon: 28.5 },
    });
    const profile = taste({
      rsvps: [
        going(100, 10),
        going(300, 15),
        { ...going(0, 0), status: 'maybe', created_at: '2026-10-10T12:00:00Z' },
      ],
      visits: [visit('Durban'), visit('Joburg'), visit('Joburg')],
      views: [{ dwell_ms: 9000, opened: true, events: { category: 'art' } }],
      saved: [{ events: null }],
      profile: { lat: -26.2, lon: 28, interests: ['art', 'music'] },
    });
    // Music 2·2 + ½, food 3·4, art 1 + 0.8 + ½ of 18.8 in all.
    expect(profile.category_vector.music).toBeCloseTo(4.5 / 18.8);
    expect(profile.category_vector.food).toBeCloseTo(12 / 18.8);
    expect(profile.category_vector.art).toBeCloseTo(2.3 / 18.8);
    // The free event is left out of the averages: spending is (100 + 300) / 2 = 200 and group size
    // (10 + 15) / 2 = 12.5. The ceiling is the highest price plus 20 percent, 300 · 1.2 = 360.
    // Joburg comes first with two visits against one.
    expect(profile).toMatchObject({
      subcategory_vector: { jazz: 1 },
      price_ceiling: 360,
      avg_spend: 200,
      avg_group_size: 12.5,
      social_mode: 'small',
      preferred_cities: ['Joburg', 'Durban'],
      completion_rate: 1,
      rsvp_cancel_rate: 0,
      engagement_velocity: 2,
      profile_confidence: 0.09,
      cohort_tags: [
        'nightlife_junkie',
        'foodie',
        'explorer',
        'premium_spender',
        'high_intent',
        'rising_star',
        'niche_hunter',
      ],
    });
    // The visits lie half a degree of longitude from home, which is about 50 km at this latitude.
    expect(profile.avg_distance_km).toBeCloseTo(49.89, 1);
  });
});

// Fields missing in the taste fall back to neutral values: a price of 300 is 50 percent over the
// ceiling if that is 200. A host with an integrity of 30 against a threshold of 60 gets 30 / 60 =
// 0.5. The last row checks how the parts combine into the total and its reason.
test.each([
  ['free event for a high spender', { price_min: 0 }, { avg_spend: 1000 }, { price_score: 0.8 }],
  ['price 50 percent over the ceiling', { price_min: 300 }, {}, { price_score: 0.5 }],
  ['affordable', { price_min: 200 }, {}, { price_score: 1 }],
  ['a favourite city', { city: 'Durban' }, { preferred_cities: ['Durban'] }, { location_score: 0.9 }],
  ['same location as home', { lat: -26, lon: 28 }, { home_lat: -26, home_lon: 28 }, { location_score: 1 }],
  ['preferred small crowd', { going: 29 }, { social_mode: 'small' as const }, { social_score: 1 }],
  [
    'crowd larger than preferred',
    { going: 130 },
    { social_mode: 'small' as const, avg_group_size: 10 },
    { social_score: 0.2 },
  ],
  [
    'host below the trust threshold',
    { host_integrity: 30 },
    { host_trust_threshold: 60 },
    { trust_score: 0.5 },
  ],
  [
    'late music event in a preferred city',
    {
      category: 'music',
      categories: ['jazz'],
      event_time: '23:00',
      event_date: '2026-12-26',
      city: 'Durban',
      going: 0,
      host_integrity: 50,
    },
    {
      category_vector: { music: 1 },
      avg_spend: 1000,
      preferred_cities: ['Durban'],
      completion_rate: 0.9,
      engagement_velocity: 1,
    },
    {
      cat_score: 0.857493,
      temporal_score: 0.119643,
      route_score: 0.833941,
      route_reason: 'strong category match, within usual travel radius, high-intent attendee',
    },
  ],
])('routeScore: %s', (_, event, taste, scores) => {
  const result: Record<string, unknown> = { ...routeScore(event, taste) };
  // Compares just the parts named in the row. Numbers may differ by rounding, whereas the reason
  // must match exactly.
  for (const [name, value] of Object.entries(scores))
    if (typeof value === 'number') expect(result[name]).toBeCloseTo(value, 5);
    else expect(result[name]).toBe(value);
});

// A middling category value reads "category overlap", not the "strong category match" of the table
// above. The general text appears when no other phrase applies.
test('buildRouteReason falls back to a general reason', () => {
  expect(buildRouteReason(0.6, 0.5, 0.7, {})).toBe('category overlap');
  expect(buildRouteReason(0.3, 0.6, 0.1, { engagement_velocity: 1.4 })).toBe(
    'matches typical active hours, trending engagement',
  );
  expect(buildRouteReason(0, 0, 0, {})).toBe('general interest signal');
});

const durbanNurses = { cities: ['Durban'], careers: ['nurse'] };
// One matching criterion is enough unless the mode is "all". Cities ignore case and outer spaces,
// and careers match as part of the job title, where an empty title must not match. Age limits are
// inclusive: 2026 − 2008 = 18. A tenth of a degree of latitude is about 11 km and lies within the
// radius, three degrees don't. Blank cities and an upper age of 0 are no criteria, and an audience
// without criteria includes nobody.
test.each([
  ['one of two criteria', { city: ' DURBAN ' }, durbanNurses, true],
  ['part of the job title', { career_title: 'Senior Nurse' }, durbanNurses, true],
  ['empty job title', { career_title: '' }, durbanNurses, false],
  [
    'one of two required criteria',
    { city: 'Durban' },
    { ...durbanNurses, match_mode: 'all' as const },
    false,
  ],
  [
    'both required criteria',
    { city: 'Durban', career_title: 'nurse' },
    { ...durbanNurses, match_mode: 'all' as const },
    true,
  ],
  ['same gender under another name', { gender: 'Woman' }, { genders: ['Female'] }, true],
  ['old enough', { birth_year: 2008 }, { age_min: 18, age_max: 25 }, true],
  ['too old', { birth_year: 1990 }, { age_min: 18, age_max: 25 }, false],
  ['unknown age', {}, { age_max: 25 }, false],
  ['within the radius', { lat: -26, lon: 28 }, { radius_km: 20 }, true],
  ['outside the radius', { lat: -29, lon: 28 }, { radius_km: 20 }, false],
  ['empty criteria', { birth_year: 2000 }, { age_max: 0, cities: [' '] }, false],
])('isInAudience: %s', (_, person, audience, isMeant) =>
  expect(isInAudience(person, audience, { lat: -26.1, lon: 28 }, 2026)).toBe(isMeant),
);

// The order is that of the function, not of the object: careers are given first, but city and
// radius are named.
test('describeTargetReason names the first two criteria', () => {
  expect(describeTargetReason({ careers: ['nurse'], cities: ['Durban'], radius_km: 5 })).toBe(
    'your city & nearby you',
  );
  expect(describeTargetReason({})).toBe('a match');
});

test('lists each event once per day, RSVPs first', () => {
  const event = (id: string, event_date: string, values = {}) => ({ id, event_date, ...values }) as Event;
  const weekly = event('weekly', '2026-12-24', {
    is_recurring: true,
    recurrence_type: 'weekly',
    category: 'music',
  });
  // The gig would match with 0.7 + 0.3 = 1, but the RSVP replaces that entry. The weekly event
  // keeps its route, which was entered before the match. The fair gets 0.3 for the city alone, and
  // the dull event gets 0 and is dropped.
  const agenda = buildPersonalAgenda(
    {
      taste: { category_vector: { music: 1 }, preferred_cities: ['Durban'] },
      routes: [{ event: weekly, route_score: 0.8, route_reason: 'for you' }],
      events: [
        weekly,
        event('gig', '2026-12-24', { category: 'music', city: 'Durban' }),
        event('fair', '2026-12-25', { category: 'art', city: 'Durban' }),
        event('dull', '2026-12-25', { category: 'art', city: 'Joburg' }),
      ],
      rsvps: [{ event: event('gig', '2026-12-24'), status: 'maybe' }],
    },
    new Date('2026-12-23'),
    new Date('2026-12-31'),
  );
  // On 24 December the RSVP with score 1 precedes the route with 0.8. The weekly event appears
  // again on the 31st, the last day of the period.
  expect(
    agenda.map(({ id, occurrence_date, _source, _reason }) => [id, occurrence_date, _source, _reason]),
  ).toEqual([
    ['gig', '2026-12-24', 'my_rsvp', "you're maybe"],
    ['weekly', '2026-12-24', 'routed', 'for you'],
    ['fair', '2026-12-25', 'recurring_match', 'happening in your area'],
    ['weekly', '2026-12-31', 'routed', 'for you'],
  ]);
});
