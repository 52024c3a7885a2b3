import type { SportMatch } from '../../data/sport/matches';
import { SPORT_KEYS, SPORT_REGISTRY, sportMeta, sportOf } from '../../data/sport/sportRegistry';
import { roundsOf, statesOf } from './rounds';
import { figureIn, shortName } from './tableText';

test.each([
  [{ category: 'sport', categories: ['football'] }, 'soccer'],
  [{ category: 'sport', categories: ['music', 'fieldhockey'] }, 'hockey'],
  [{ sport_type: 'Netball', category: 'football' }, 'netball'],
  [{ sport_type: 'general', category: 'tabletennis' }, 'table_tennis'],
  [{ category: 'fun_run' }, 'athletics'],
  [{ category: 'constructor' }, 'other'],
  [{}, 'other'],
])('%j is %s', (event, sport) => expect(sportOf(event as Parameters<typeof sportOf>[0])).toBe(sport));

test('the registry', () => {
  expect([SPORT_KEYS.length, SPORT_KEYS[0], SPORT_KEYS.at(-1)]).toEqual([44, 'soccer', 'other']);
  expect(sportMeta('football')).toBe(SPORT_REGISTRY.other);
  expect(statesOf(sportMeta('soccer'))).toContain('half_time');
  for (const sport of ['tennis', 'cricket']) expect(statesOf(sportMeta(sport))).not.toContain('half_time');
});

test.each([
  [{ gd: 7 }, 'GD', '+7'],
  [{ gd: -2 }, 'GD', '−2'],
  [{ stat_gd: 0 }, 'GD', '0'],
  [{ pts: 15 }, 'Pts', '15'],
  [{ sr: 1.3333 }, 'SR', '1.33'],
  [{ nrr: null }, 'NRR', '—'],
])('%j in %s reads %s', (line, column, text) => expect(figureIn(line, column)).toBe(text));

test('a team without a short name has three letters', () =>
  expect([shortName('Eastside'), shortName('Eastside', 'ESD')]).toEqual(['EAS', 'ESD']));

test('the round that is played stands first, and in it what is played', () => {
  const match = (round: string, id: string, status: string) => ({ round, id, status }) as SportMatch;
  const rounds = roundsOf([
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
