import { generateRoundRobin } from '../../data/sport/fixtures';
import type { SportMatch } from '../../data/sport/matches';

type PlayedMatch = Pick<SportMatch, 'round' | 'home_team_id' | 'away_team_id'>;
type TeamPair = (string | null)[];

const BYE = 'rest';

/** Returns the pairs of a round-robin tournament, starting with the first two teams. */
function roundRobinPairs(teams: readonly { id: string }[]): TeamPair[] {
  const seats = teams.length % 2 ? [...teams, { id: BYE }] : teams;
  const rotation = [
    ...seats.filter((_, index) => index % 2 === 0),
    ...seats.filter((_, index) => index % 2).reverse(),
  ];
  return generateRoundRobin(rotation)
    .map(({ home_team_id, away_team_id }) => [home_team_id, away_team_id])
    .filter((pair) => !pair.includes(BYE));
}

/** Returns "Round 7" after "Round 6", or null for a name without a number. */
function nextRoundName(name: string) {
  const number = Number.parseInt(/\d+$/.exec(name)?.[0] ?? '', 10);
  return Number.isNaN(number) ? null : name.replace(/\d+$/, String(number + 1));
}

/**
 * Suggests the next match: two teams that haven't met and are free in the last round, or else in a new one.
 */
export function suggestNextMatch(teams: readonly { id: string }[], fixtures: readonly PlayedMatch[]) {
  const last = fixtures.at(-1)?.round || 'Round 1';
  const pairs = fixtures.map(({ home_team_id, away_team_id }): TeamPair => [home_team_id, away_team_id]);
  const busyTeams = pairs.filter((_, index) => fixtures[index].round === last).flat();
  const isFree = (pair: TeamPair) => !pair.some((id) => busyTeams.includes(id));
  const remainingPairs = roundRobinPairs(teams).filter(
    (pair) => !pairs.some((playedPair) => pair.every((id) => playedPair.includes(id))),
  );
  // When all teams have met, start again.
  const options = remainingPairs.length ? remainingPairs : roundRobinPairs(teams);
  const pairInRound = options.find(isFree);
  const [home, away] = pairInRound ?? options[0] ?? teams.map(({ id }) => id);
  return {
    round: (!pairInRound && busyTeams.length > 0 && nextRoundName(last)) || last,
    home: home ?? undefined,
    away: away ?? undefined,
  };
}
