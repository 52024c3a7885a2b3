import { generateRoundRobin } from '../../data/sport/fixtures';
import type { SportMatch } from '../../data/sport/matches';

type Played = Pick<SportMatch, 'round' | 'home_team_id' | 'away_team_id'>;
type Pair = (string | null)[];

const REST = 'rest';

/** Everybody against everybody, round after round, beginning with the first two. */
function drawOf(teams: readonly { id: string }[]): Pair[] {
  const seats = teams.length % 2 ? [...teams, { id: REST }] : teams;
  const circle = [...seats.filter((_, at) => at % 2 === 0), ...seats.filter((_, at) => at % 2).reverse()];
  return generateRoundRobin(circle)
    .map(({ home_team_id, away_team_id }) => [home_team_id, away_team_id])
    .filter((pair) => !pair.includes(REST));
}

/** "Round 7" behind "Round 6"; null for a name without a number. */
function roundAfter(name: string) {
  const number = Number.parseInt(/\d+$/.exec(name)?.[0] ?? '', 10);
  return Number.isNaN(number) ? null : name.replace(/\d+$/, String(number + 1));
}

/** The match that is missing next: between two who have not met and are free in the last round, else in a new one. */
export function nextMatch(teams: readonly { id: string }[], fixtures: readonly Played[]) {
  const last = fixtures.at(-1)?.round || 'Round 1';
  const pairs = fixtures.map(({ home_team_id, away_team_id }): Pair => [home_team_id, away_team_id]);
  const busy = pairs.filter((_, at) => fixtures[at].round === last).flat();
  const isFree = (pair: Pair) => !pair.some((id) => busy.includes(id));
  const unmet = drawOf(teams).filter((pair) => !pairs.some((met) => pair.every((id) => met.includes(id))));
  // Once all have met, they begin again.
  const options = unmet.length ? unmet : drawOf(teams);
  const here = options.find(isFree);
  const [home, away] = here ?? options[0] ?? teams.map(({ id }) => id);
  return {
    round: (!here && busy.length > 0 && roundAfter(last)) || last,
    home: home ?? undefined,
    away: away ?? undefined,
  };
}
