import { DAY_MS } from '../../core/time/time';

/** An upcoming match, ready to be inserted. */
export interface Fixture {
  round: string;
  round_number: number;
  match_number: number;
  home_team_id: string | null;
  away_team_id: string | null;
  scheduled_at: string | null;
  status: 'scheduled';
}

interface TeamRef {
  id: string;
}

/** Returns the date of each round, one week apart. */
function weeklyDates(start?: Date | string | null) {
  if (!start) return () => null;
  const first = new Date(start).getTime();
  return (round: number) => new Date(first + 7 * (round - 1) * DAY_MS).toISOString();
}

const count = (length: number) => Array.from({ length }, (_, index) => index + 1);

/**
 * Creates a schedule in which all teams play each other once. With an odd number, one team pauses on each
 * matchday.
 */
export function generateRoundRobin(teams: readonly TeamRef[], start?: Date | string | null): Fixture[] {
  const dateOf = weeklyDates(start);
  const circle: (TeamRef | null)[] = teams.length % 2 ? [...teams, null] : [...teams];
  return count(Math.max(circle.length - 1, 0)).flatMap((day) => {
    const matches = count(circle.length / 2).flatMap((slot): Fixture[] => {
      const [home, away] = [circle[slot - 1], circle.at(-slot)];
      if (!home || !away) return [];
      return [
        {
          round: `Matchday ${day}`,
          round_number: day,
          match_number: slot,
          home_team_id: home.id,
          away_team_id: away.id,
          scheduled_at: dateOf(day),
          status: 'scheduled',
        },
      ];
    });
    circle.splice(1, 0, circle.pop()!);
    return matches;
  });
}

const FINAL_ROUNDS = ['Final', 'Semifinals', 'Quarterfinals'];

/**
 * Creates a knockout schedule. The first round contains the teams in their order; the database fills later
 * rounds.
 */
export function generateKnockout(teams: readonly TeamRef[], start?: Date | string | null): Fixture[] {
  if (!teams.length) return [];
  const dateOf = weeklyDates(start);
  const rounds = Math.max(1, Math.ceil(Math.log2(teams.length)));
  return count(rounds).flatMap((round) =>
    count(2 ** (rounds - round)).map((match) => ({
      round: FINAL_ROUNDS[rounds - round] ?? `Round of ${2 ** (rounds - round + 1)}`,
      round_number: round,
      match_number: match,
      home_team_id: (round === 1 && teams[2 * match - 2]?.id) || null,
      away_team_id: (round === 1 && teams[2 * match - 1]?.id) || null,
      scheduled_at: dateOf(round),
      status: 'scheduled' as const,
    })),
  );
}
