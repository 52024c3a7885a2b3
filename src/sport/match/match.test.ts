/*
 * Checks the rules behind the match-day screens: sport detection, table texts, round order, status
 * suggestions, score merging and pairing. The tests call the functions directly with small
 * hand-made records and share no state, so each can be read alone. Most are tables whose rows name
 * one case and its expected result.
 */
import type { Event } from '../../data/records';
import type { SportMatch } from '../../data/sport/matches';
import { SPORT_KEYS, SPORT_REGISTRY, sportMeta, sportOf } from '../../data/sport/sportRegistry';
import { groupByRound, matchStatusesOf, suggestedMatchStatus } from './matchRounds';
import { applyScoreChange } from './score';
import { shortTeamName, standingsCellText } from './standingsTable';
import { suggestNextMatch } from './suggestNextMatch';

// A specific `sport_type` beats the category, while "general" falls through to it, and unknown
// categories such as "music" are skipped. "constructor" is a property every plain object inherits,
// so a bare lookup would wrongly find something.
test.each([
  [{ category: 'sport', categories: ['football'] }, 'soccer'],
  [{ category: 'sport', categories: ['music', 'fieldhockey'] }, 'hockey'],
  [{ sport_type: 'Netball', category: 'football' }, 'netball'],
  [{ sport_type: 'general', category: 'tabletennis' }, 'table_tennis'],
  [{ category: 'fun_run' }, 'athletics'],
  [{ category: 'constructor' }, 'other'],
  [{}, 'other'],
])('detects the sport of %j as %s', (event, sport) =>
  expect(sportOf(event as Parameters<typeof sportOf>[0])).toBe(sport),
);

// The count and both ends of the list are pinned, so adding a sport means changing this test.
// `sportMeta` takes registry keys only: "football" gives `other` here, although `sportOf` maps it
// to soccer.
test('sport registry has 44 sports with valid settings', () => {
  expect([SPORT_KEYS.length, SPORT_KEYS[0], SPORT_KEYS.at(-1)]).toEqual([44, 'soccer', 'other']);
  expect(sportMeta('football')).toBe(SPORT_REGISTRY.other);
  expect(matchStatusesOf(sportMeta('soccer'))).toContain('half_time');
  for (const sport of ['tennis', 'cricket', 'boxing'])
    expect(matchStatusesOf(sportMeta(sport))).not.toContain('half_time');
});

// Negative numbers use the minus sign "−", not a hyphen. `stat_gd` covers the fallback to prefixed
// properties, and zero gets no sign.
test.each([
  [{ gd: 7 }, 'GD', '+7'],
  [{ gd: -2 }, 'GD', '−2'],
  [{ stat_gd: 0 }, 'GD', '0'],
  [{ pts: 15 }, 'Pts', '15'],
  [{ sr: 1.3333 }, 'SR', '1.33'],
  [{ nrr: null }, 'NRR', '—'],
])('%j in the column %s shows %s', (line, column, text) =>
  expect(standingsCellText(line, column)).toBe(text),
);

test('abbreviates a team without a short name to three letters', () =>
  expect([shortTeamName('Eastside'), shortTeamName('Eastside', 'ESD')]).toEqual(['EAS', 'ESD']));

// Round 2 ranks 0 because "c" is live, Round 3 ranks 1 as unfinished and Round 1 ranks 2. Inside
// Round 2 the live match moves ahead of "b".
test('lists the running round and match first', () => {
  const match = (round: string, id: string, status: string) => ({ round, id, status }) as SportMatch;
  const rounds = groupByRound([
    match('Round 1', 'a', 'completed'),
    match('Round 2', 'b', 'completed'),
    match('Round 2', 'c', 'live'),
    match('Round 3', 'd', 'scheduled'),
  ]);
  expect(rounds.map(({ name, matches }) => [name, matches.map(({ id }) => id).join('')])).toEqual([
    ['Round 2', 'cb'],
    ['Round 3', 'd'],
    ['Round 1', 'a'],
  ]);
});

// The clock is shifted by two hours both ways. At 11:00 it looks ahead to 13:00, before the 15:00
// start, so nothing changes; at 18:30 it looks back to 16:30, before the 17:00 end, so the match
// is live; at 20:00 it looks back to 18:00 and the match is completed.
test.each([
  ['a match hours before kick-off', 'scheduled', '11:00', 'scheduled'],
  ['a kick-off', 'scheduled', '16:10', 'live'],
  ['a late kick-off', 'scheduled', '18:30', 'live'],
  ['a rained-off match before its new date', 'postponed', '10:00', 'postponed'],
  ['a kick-off on the new date', 'postponed', '14:55', 'live'],
  ['results entered after the match', 'scheduled', '20:00', 'completed'],
  ['extra time', 'half_time', '19:30', 'half_time'],
  ['a match that was never ended', 'live', '23:30', 'completed'],
] as const)('suggests the status for %s: %s at %s becomes %s', (_, stored, time, status) => {
  const event = { event_date: '2026-12-26', event_time: '15:00', end_time: '17:00' } as Event;
  // The explicit offset makes each clock time the same instant on any machine.
  const at = (clock: string, day = 26) => new Date(`2026-12-${day}T${clock}+02:00`);
  const match = { status: stored, started_at: at('15:10').toISOString() };
  expect(suggestedMatchStatus(event, match, at(time))).toBe(status);
  // Cancellation only holds back matches that haven't started. Running ones are left out because
  // the live match at 23:30 is completed either way, being more than six hours past its 15:10
  // start.
  const isRunning = match.status === 'live' || match.status === 'half_time';
  if (!isRunning)
    expect(suggestedMatchStatus({ ...event, status: 'cancelled' }, match, at(time))).toBe(stored);
  // The match was postponed by a day because of rain.
  const late = { status: 'live', started_at: at('15:10', 27).toISOString() };
  // The event's date is over, but only 30 minutes have passed since the start, so the match stays
  // live.
  expect(suggestedMatchStatus(event, late, at('15:40', 27))).toBe('live');
});

// With 2 to 3 counted here and 1 stored, the stored score moved the other way and wins. With 0 to
// 1 counted and 2 stored, it is already further along and stays.
test.each([
  ['goal counted by one scorer', 0, { from: 0, to: 1 }, 1],
  ['same goal counted by both', 1, { from: 0, to: 1 }, 1],
  ['higher score from the other scorer', 2, { from: 0, to: 1 }, 2],
  ['higher score from this scorer', 1, { from: 0, to: 2 }, 2],
  ['same goal removed by both', 2, { from: 3, to: 2 }, 2],
  ['goal added here, another removed there', 1, { from: 2, to: 3 }, 1],
  ['goal removed here, another added there', 4, { from: 3, to: 2 }, 4],
])('merges changes of two scorers: %s', (_, stored, counted, score) =>
  expect(applyScoreChange(stored, counted)).toBe(score),
);

// Two teams meet again in Round 2 once all pairs are used up. With three, one team rests in each
// round, so every match opens a new round.
test.each([
  [2, ['Round 1: ab', 'Round 2: ab']],
  [3, ['Round 1: ab', 'Round 2: bc', 'Round 3: ac']],
  [6, ['Round 1: ab', 'Round 1: cd', 'Round 1: ef', 'Round 2: ad', 'Round 2: bf', 'Round 2: ce']],
])('pairs %d teams so that all play each other', (count, expected) => {
  const teams = [...'abcdef'].slice(0, count).map((id) => ({ id }));
  const fixtures: Parameters<typeof suggestNextMatch>[1][number][] = [];
  for (const _ of expected) {
    // Each suggestion is added to the fixtures before the next call, which reads the current round
    // and the pairs already met from them.
    const { round, home, away } = suggestNextMatch(teams, fixtures);
    fixtures.push({ round, home_team_id: home!, away_team_id: away! });
  }
  expect(fixtures.map((one) => `${one.round}: ${one.home_team_id}${one.away_team_id}`)).toEqual(expected);
});
