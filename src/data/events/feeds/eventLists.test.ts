/*
 * Checks how event lists are filtered, sorted, ranked and collapsed, from the day named in a
 * search to the cards of a tour. Most tests build small events with `event` or `stop`, pass them
 * to one function and compare the ids in order, so a failure shows which event moved. The fixed
 * `now` and the given random functions make results repeatable. The URL test is an exception and
 * uses the real day.
 */
import { HOUR_MS, localDay } from '../../../core/time/time';
import { rankNearby } from '../../ranking/discoveryManager';
import { RouteEngine, sortByRoute } from '../../ranking/routeEngine';
import { toTrendingItems } from '../../ranking/toTrending';
import { endOfWeek } from '../../ranking/trendingManager';
import { AUTHOR_COLUMNS, type Event } from '../../records';
import { collapseTourStops } from '../tours';
import { eventsInFinalOrder, isInDayRange, markFriendsEvents, sortUpcomingEvents } from './dayOrder';
import { selectFeedPage } from './feedPage';
import { firstEventsPath } from './openingRequests';
import { parseSearchDay } from './parseSearchDay';
import { rankEvents, sortReachableFirst, splitByInterests } from './rankedPage';

/**
 * Half past one at night, local time, on a Saturday. An event of the evening before can still be
 * running at this hour, which the tests of running events need.
 */
const now = new Date(2026, 2, 7, 1, 30);
/**
 * Fills in only an id and a title. The cast hides the other fields, which stay undefined unless a
 * test sets them.
 */
const event = (values: object) => ({ id: 'e', title: 'E', ...values }) as Event;

const idsOf = (list: Event[]) => list.map(({ id }) => id);

// The expected text holds the first day, the last day and the words left over for the search. An
// empty one means that no day is found, as for '31 february'. 23 December 2026 is a Wednesday, so
// 'Saturday' gives the 26th, and on Sunday the 27th 'this weekend' covers only that day.
test.each([
  ['Jazz Saturday', '2026-12-23', '2026-12-26 2026-12-26 jazz'],
  ['jazz saturdays', '2026-12-26', '2026-12-26 2026-12-26 jazz'],
  ['Events tonight', '2026-12-23', '2026-12-23 2026-12-23 '],
  ['What’s on in Durban tomorrow night?', '2026-12-31', '2027-01-01 2027-01-01 durban ?'],
  ["what's on tomorrow", '2026-12-23', '2026-12-24 2026-12-24 '],
  ['party this weekend', '2026-12-23', '2026-12-26 2026-12-27 '],
  ['beach party this weekend', '2026-12-27', '2026-12-27 2026-12-27 beach party'],
  ['things to do this week', '2026-12-23', '2026-12-23 2026-12-30 '],
  ['31 december', '2026-12-23', '2026-12-31 2026-12-31 '],
  ['braai Friday 1st Jan', '2026-12-23', '2027-01-01 2027-01-01 braai'],
  ['1 january', '2026-12-31', '2027-01-01 2027-01-01 '],
  ['New Year’s Day', '2026-12-29', '2027-01-01 2027-01-01 '],
  ['braai new years day', '2027-01-01', '2027-01-01 2027-01-01 braai'],
  ['jazz 31 December 2026', '2026-12-23', '2026-12-31 2026-12-31 jazz'],
  ['31 december 2029', '2026-12-23', ''],
  ['3 marimbas', '2026-12-23', ''],
  ['31 february', '2026-12-23', ''],
  ['good friday', '2026-12-23', ''],
  ['events', '2026-12-23', ''],
])('parseSearchDay: "%s" on %s', (text, today, expected) => {
  // Without a zone, a date with a time is read as local time. Noon therefore stays on the intended
  // day wherever the test runs, while a date alone would be read as UTC.
  const day = parseSearchDay(text, new Date(`${today}T12:00`));
  // Runs of spaces are reduced to one, so the table needn't repeat them. A day without further
  // words still ends in a space, which sets it apart from the empty text for no day.
  expect(day ? `${day.from} ${day.to} ${day.named.replace(/\s+/g, ' ')}` : '').toBe(expected);
});

test('sorts running events first, then upcoming ones, and removes past ones', () => {
  // At 01:30, 'today' has been over for half an hour and 'ended' since 23:00, so both drop out.
  // 'running' lasts until 04:00 and stays.
  const events = [
    event({ id: 'later', event_date: '2026-03-09' }),
    event({ id: 'tonight', event_date: '2026-03-07', event_time: '21:00' }),
    event({ id: 'noon', event_date: '2026-03-07', event_time: '12:00' }),
    event({ id: 'today', event_date: '2026-03-07', event_time: '00:30', end_time: '01:00' }),
    event({ id: 'running', event_date: '2026-03-06', event_time: '22:00', end_time: '04:00' }),
    event({ id: 'ended', event_date: '2026-03-06', event_time: '18:00', end_time: '23:00' }),
    event({ id: 'weeks', event_date: '2026-02-20', end_date: '2026-03-20' }),
    event({ id: 'from today', event_date: '2026-03-07', event_time: '01:00', end_date: '2026-03-28' }),
    event({ id: 'festival', event_date: '2026-03-05', event_time: '10:00', end_date: '2026-03-07' }),
  ];
  // 'weeks' and 'from today' have begun but can't lead the list, so both get the end of 7 March as
  // their time and follow 'tonight'. Their keys are equal, and the stable sort leaves them in the
  // order of the input.
  const expectedIds = ['festival', 'running', 'noon', 'tonight', 'weeks', 'from today', 'later'];
  expect(idsOf(sortUpcomingEvents(events, {}, now))).toEqual(expectedIds);
  // A range that starts in the past changes nothing, because the list begins today at the
  // earliest.
  expect(idsOf(sortUpcomingEvents(events, { days: { from: '2026-03-01' } }, now))).toEqual(expectedIds);
  const [later, weeks] = [events[0], events[6]];
  // Now the list begins on 9 March. 'weeks' counts for that day too, but with 24:00 as its time,
  // so it follows the event that starts then.
  const days = { from: '2026-03-09' };
  expect(idsOf(sortUpcomingEvents([weeks, later], { days }, now))).toEqual(['later', 'weeks']);
});

test('ranks further events of the same host behind others that day', () => {
  // The offers start between 00:00 and 07:00, all before the party at 21:00. By time alone, the
  // party would come last that day.
  const offers = Array.from({ length: 8 }, (_, index) =>
    event({ id: `offer ${index}`, author_id: 'shop', event_date: '2026-03-08', event_time: `0${index}:00` }),
  );
  const party = event({ id: 'party', author_id: 'club', event_date: '2026-03-08', event_time: '21:00' });
  // Same host, but the count starts again each day, so this event keeps its normal rank.
  const next = event({ id: 'next day', author_id: 'shop', event_date: '2026-03-09' });
  const first = ['offer 0', 'offer 1', 'offer 2', 'offer 3', 'offer 4', 'party'];
  const all = [...first, 'offer 5', 'offer 6', 'offer 7', 'next day'];
  expect(idsOf(sortUpcomingEvents([next, party, ...offers], {}, now))).toEqual(all);
  // The next page may add more events of this day.
  expect(idsOf(eventsInFinalOrder([...offers, party], {}, now))).toEqual(first);
  // With an event of 9 March loaded, the page ends after 8 March. The three offers that were held
  // back can no longer move and are included.
  expect(idsOf(eventsInFinalOrder([...offers, party, next], {}, now))).toEqual(all);
});

test('lists nearby events of the next 30 days first', () => {
  const near = { lat: -26.2, lon: 28 };
  // The first place is about 55 km from `near` and the second about 500 km, so they fall on either
  // side of the default radius of `isWithinKm`.
  const [pretoria, durban] = [
    { lat: -25.75, lon: 28.23 },
    { lat: -29.86, lon: 31.02 },
  ];
  // `place` comes last and may also carry an end date or end time.
  const on = (id: string, event_date: string, event_time: string, place: object) =>
    event({ id, event_date, event_time, ...place });
  // In the order of the database.
  const page = [
    on('near', '2026-03-07', '21:00', pretoria),
    on('near exhibition', '2026-01-20', '10:00', { ...pretoria, end_date: '2026-06-30' }),
    on('of friends today', '2026-03-07', '10:00', durban),
    on('near tomorrow', '2026-03-08', '21:00', pretoria),
    on('of friends tomorrow', '2026-03-08', '10:00', durban),
    on('running far', '2026-03-06', '22:00', { ...durban, end_time: '04:00' }),
    on('far', '2026-03-07', '12:00', durban),
    on('nowhere', '2026-03-07', '13:00', {}),
    on('far tomorrow', '2026-03-08', '09:00', durban),
    on('near in a month', '2026-04-06', '20:00', pretoria),
  ];
  // The listed day falls from 8 to 7 March after 'of friends tomorrow', which marks the end of the
  // nearby section. The two distant events up to there get `_isOfFriends`. 'near in a month' lies
  // exactly 30 days ahead and so no longer belongs to that section.
  const events = markFriendsEvents(page, { near }, now);
  // The input is reversed, so the order must come from the sort keys and not from the stable sort.
  expect(idsOf(sortUpcomingEvents([...events].reverse(), { near }, now))).toEqual(idsOf(page));
  // The next page may add more events of the last day.
  expect(idsOf(eventsInFinalOrder(events.slice(0, 1), { near }, now))).toEqual(['near']);
  // The last key belongs to 'far tomorrow' and has no prefix. Keys of the nearby section start
  // with a space and sort before it, so all nine events are final.
  expect(idsOf(eventsInFinalOrder(events.slice(0, 9), { near }, now))).toEqual(idsOf(page.slice(0, 9)));
});

// Each row asks for a single day, as both ends of the range. The night from 6 to 7 March counts
// for the 7th because it is still running at 01:30, but not for the 8th.
test.each([
  [
    'a day in the middle of a festival',
    { event_date: '2026-03-04', end_date: '2026-03-09' },
    '2026-03-06',
    true,
  ],
  ['the day after a festival', { event_date: '2026-03-01', end_date: '2026-03-05' }, '2026-03-06', false],
  [
    'today, with an event running since yesterday',
    { event_date: '2026-03-06', event_time: '22:00', end_time: '04:00' },
    '2026-03-07',
    true,
  ],
  [
    'today, with an event that ended yesterday',
    { event_date: '2026-03-06', event_time: '18:00', end_time: '23:00' },
    '2026-03-07',
    false,
  ],
  [
    'tomorrow, with an event running since yesterday',
    { event_date: '2026-03-06', event_time: '22:00', end_time: '04:00' },
    '2026-03-08',
    false,
  ],
])('isInDayRange: %s', (_, times, day, isIn) =>
  expect(isInDayRange(event(times), { from: day, to: day }, now)).toBe(isIn),
);

test.each([
  ['anywhere', null],
  ['near the user', { lat: -26.2, lon: 28 }],
])('requests the same URL before and after the app loads: %s', (_, near) => {
  const request = { mode: 'upcoming', userLat: near?.lat, userLon: near?.lon };
  // The query is built but not awaited; only its URL is read. Path and parameters are compared as
  // text, so even another order of the parameters fails.
  const query = selectFeedPage(request, '*', AUTHOR_COLUMNS) as unknown as { url: URL };
  expect(query.url.pathname + query.url.search).toBe(firstEventsPath(localDay(), near));
});

test('changes scores by up to 40 random points', () => {
  const events = [event({ id: 'plain' }), event({ id: 'followed', author_id: 'a' })];
  // Used up in the order of the events: 'plain' gets the highest roll and 'followed' the lowest.
  const rolls = [1, 0];
  const ranked = rankEvents(events, { followedIds: ['a'] }, () => rolls.shift()!);
  expect(ranked.map(({ id }) => id)).toEqual(['plain', 'followed']);
  // The rolls are 80 points apart, from +40 to -40. Following the host is worth 28 * 0.95 = 26.6
  // points, which leaves a lead of 53.4.
  expect(ranked[0]._heatScore! - ranked[1]._heatScore!).toBeCloseTo(80 - 28 * 0.95, 3);
  // A roll of 0.5 adds nothing, so the followed host wins.
  expect(rankEvents(events, { followedIds: ['a'] }, () => 0.5)[0].id).toBe('followed');
});

test('sorts reachable events first', () => {
  const here = { lat: -26.2, lon: 28 };
  const day = { event_date: '2026-03-07', event_time: '20:00' };
  const events = [
    event({ id: 'over', ...here, event_date: '2026-03-01' }),
    event({ id: 'far', ...day, lat: -33.9, lon: 18.4 }),
    event({ id: 'near', ...day, lat: -25.75, lon: 28.23 }),
  ];
  expect(idsOf(sortReachableFirst(events, here, now))).toEqual(['near', 'far', 'over']);
  // Without a location, 'far' and 'near' keep their order, but the past event still goes last.
  expect(idsOf(sortReachableFirst(events, null, now))).toEqual(['far', 'near', 'over']);
});

test('separates matching interests from recommendations, unseen events first', () => {
  const here = { lat: -26.2, lon: 28 };
  const suited = [
    event({ id: 'recommended', category: 'chess', ...here }),
    event({ id: 'seen', category: 'amapiano', ...here }),
    event({ id: 'far', category: 'jazz', lat: -33.9, lon: 18.4 }),
    event({ id: 'new', category: 'party', categories: ['jazz'], ...here }),
    event({ id: 'over', category: 'jazz', ...here, event_date: '2026-03-01' }),
  ];
  const split = (request: object) => {
    // The constant roll favours no event, so the order depends on the other rules.
    const { liked, recommended } = splitByInterests(suited, request, new Set(['seen']), () => 0.5, now);
    return [idsOf(liked).join(' '), idsOf(recommended).join(' ')];
  };
  const [userLat, userLon] = [here.lat, here.lon];
  // 'Music' is a group and covers jazz and amapiano. 'new' matches through its further categories
  // and precedes 'seen'. 'far' is jazz too, but its distance moves it to the recommendations.
  expect(split({ userInterests: ['Music'], userLat, userLon })).toEqual(['new seen', 'recommended far over']);
  // Without selected interests, the database uses the user's habits.
  expect(split({})).toEqual(['recommended far new seen', 'over']);
});

// On a Sunday the week ends seven days later, not on the same day. The Monday shows that the end
// may fall in the next month.
test.each([
  ['a Saturday', new Date(2026, 2, 7), '2026-03-08'],
  ['a Sunday', new Date(2026, 2, 8), '2026-03-15'],
  ['a Monday', new Date(2026, 2, 30), '2026-04-05'],
])('the week of %s ends on the next Sunday', (_, date, end) => expect(endOfWeek(date)).toBe(end));

test('creates trending items from events, most popular first', () => {
  const media = [{ url: 'https://a.example/p.png', type: 'image' as const }];
  const old = '2020-01-01T00:00:00Z';
  // Both events are equally old, so only the reactions set them apart. The limit of 1 then drops
  // 'cold', and the title stands in for the absent description.
  const items = toTrendingItems(
    [
      event({ id: 'cold', created_at: old }),
      event({ id: 'hot', created_at: old, vibe_count: 20, going: 5, media }),
    ],
    1,
  );
  expect(items).toEqual([
    {
      event_id: 'hot',
      title: 'E',
      description: 'E',
      image: media[0].url,
      rsvp_count: 5,
      vibe_count: 20,
      heat: 24,
      rank: 1,
    },
  ]);
});

test('sorts events of known people first, else keeps the order', () => {
  // The distances are 0, 4 and 8 km, so the input is already sorted from near to far.
  const events = ['near', 'crossed', 'followed'].map((id, index) =>
    event({ id, author_id: id, dist_km: index * 4, created_at: '2020-01-01' }),
  );
  // `toBe` checks for the same array, not a copy. Below, the followed host outranks 'near' by 5
  // points despite being 8 km away.
  expect(rankNearby(events)).toBe(events);
  const ranked = rankNearby(events, { followedIds: ['followed'], crossedPathIds: ['crossed'] });
  expect(ranked.map(({ id, _discovery_score }) => [id, _discovery_score])).toEqual([
    ['crossed', expect.closeTo(70, 5)],
    ['followed', expect.closeTo(65, 5)],
    ['near', expect.closeTo(60, 5)],
  ]);
});

/**
 * Creates a stop of tour 't' that starts the given number of hours from `now`, or has no date for
 * null. Date and time are both local, so they describe the same moment.
 */
const stop = (id: string, hours: number | null, values: object = {}) => {
  const start = hours === null ? null : new Date(now.getTime() + hours * HOUR_MS);
  return event({
    id,
    series_id: 't',
    event_date: start && localDay(start),
    event_time: start?.toTimeString().slice(0, 5),
    ...values,
  });
};

// A start 20 hours ago still beats a stop in two days, while one 30 hours ago gives way to the
// next stop. Events outside a series, such as 'x', stay in the list.
test.each([
  ['the next stop', [stop('a', -30), event({ id: 'x' }), stop('b', 168)], ['x', 'b']],
  ['a stop of last night', [stop('a', 48), stop('b', -20)], ['b']],
  ['the last stop of a past tour', [stop('a', -300), stop('b', -200)], ['b']],
  ['the first stop if none has dates', [stop('a', null), stop('b', null)], ['a']],
])('shows a tour as one card: %s', (_, events, shown) =>
  expect(collapseTourStops(events, null, now.getTime()).map(({ id }) => id)).toEqual(shown),
);

test('picks the next tour stop near the viewer', () => {
  const here = { lat: -26.2, lon: 28 };
  const stops = [stop('past', -60, here), stop('far', 24), stop('near', 72, here), stop('later', 96, here)];
  // 'near' wins over the earlier 'far' and over 'later', which is in the same place. Without an
  // upcoming stop nearby, distance no longer counts and the next line expects 'far'. Matching an
  // array also checks its length, so exactly one card remains.
  expect(collapseTourStops(stops, here, now.getTime())).toMatchObject([{ id: 'near' }]);
  expect(collapseTourStops(stops.slice(0, 2), here, now.getTime())).toMatchObject([{ id: 'far' }]);
});

test('counts the stops and cities of a tour', () => {
  // 'Durban ' and 'durban' count as one city, and a stop without a city adds none: three stops,
  // one city.
  const stops = [
    stop('a', 24, { city: 'Durban ', tour_stop_index: 3 }),
    stop('b', 48, { city: 'durban' }),
    stop('c', 72, { city: null }),
  ];
  expect(collapseTourStops(stops, null, now.getTime())).toEqual([
    { ...stops[0], _tourStopCount: 3, _tourCityCount: 1, _tourStopIndex: 3, _isTourCard: true },
  ]);
  // The tour's other stops aren't loaded yet.
  const totals = { tour_stops: 7, tour_cities: 4 };
  // Only one stop is loaded, so the totals stored on the event go before the counted values.
  expect(collapseTourStops([stop('d', 24, totals)], null, now.getTime())).toMatchObject([
    { _tourStopCount: 7, _tourCityCount: 4 },
  ]);
  expect(collapseTourStops(null)).toEqual([]);
});

test('sorts a route by distance, with detours to busy places', () => {
  // Points on the equator, about 11 and 33 km from home. A busy place at the farther one is enough
  // to put it first.
  const [home, near, distantPoint] = [0, 0.1, 0.3].map((lon) => ({ lat: 0, lon }));
  expect(sortByRoute([distantPoint, near], home, [])).toEqual([near, distantPoint]);
  expect(sortByRoute([distantPoint, near], home, [distantPoint])).toEqual([distantPoint, near]);
  // One degree on the equator is about 111.195 km, so this point is 10 km away.
  const tenKm = { lat: 0, lon: 10 / 111.195 };
  expect(RouteEngine.getRouteStats([home, tenKm])).toEqual({
    distance: '10.0',
    count: 2,
    estimatedTravelTimeMins: 25,
  });
  // A single point has no route: the distance is the number 0 here, not a text such as '10.0'.
  expect(RouteEngine.getRouteStats([home])).toEqual({ distance: 0, count: 1 });
});
