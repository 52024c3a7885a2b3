import { generateKnockout, generateRoundRobin } from './fixtures';

const teams = (names: string) => [...names].map((id) => ({ id }));
const paired = (fixtures: ReturnType<typeof generateRoundRobin>) =>
  fixtures.map(
    ({ round_number, match_number, home_team_id, away_team_id }) =>
      `${round_number}.${match_number} ${home_team_id ?? '-'}${away_team_id ?? '-'}`,
  );

test.each([
  ['', []],
  ['A', []],
  ['ABC', ['1.2 BC', '2.1 AC', '3.1 AB']],
  ['ABCD', ['1.1 AD', '1.2 BC', '2.1 AC', '2.2 DB', '3.1 AB', '3.2 CD']],
])('generateRoundRobin: %j', (names, expected) =>
  expect(paired(generateRoundRobin(teams(names)))).toEqual(expected),
);

test.each([
  ['', [], []],
  ['A', ['Final'], ['1.1 A-']],
  ['ABC', ['Semifinals', 'Final'], ['1.1 AB', '1.2 C-', '2.1 --']],
  ['ABCDEFG', ['Quarterfinals', 'Semifinals', 'Final'], expect.arrayContaining(['1.4 G-', '3.1 --'])],
  [
    'ABCDEFGHIJKLMNOPQ',
    ['Round of 32', 'Round of 16', 'Quarterfinals', 'Semifinals', 'Final'],
    expect.arrayContaining(['1.9 Q-', '1.16 --']),
  ],
])('generateKnockout: %j', (names, rounds, expected) => {
  const fixtures = generateKnockout(teams(names));
  expect([...new Set(fixtures.map(({ round }) => round))]).toEqual(rounds);
  expect(paired(fixtures)).toEqual(expected);
});

test('schedules rounds one week apart at the same time', () => {
  const start = new Date(2026, 2, 7, 15, 30);
  const dates = generateRoundRobin(teams('ABCD'), start).map(({ scheduled_at }) => new Date(scheduled_at!));
  expect(dates[0]).toEqual(start);
  expect(dates.at(-1)).toEqual(new Date(2026, 2, 21, 15, 30));
  expect(() => generateKnockout(teams('AB'), 'soon')).toThrow();
});
