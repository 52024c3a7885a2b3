import { HOUR_MS } from '../../core/time/time';
import { hasBegun, isDoorClosed, isOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import type { MatchStatus, SportMatch } from '../../data/sport/matches';
import type { SportMeta } from '../../data/sport/sportRegistry';

export interface MatchRound {
  name: string;
  matches: SportMatch[];
}

export const isMatchRunning = ({ status }: Pick<SportMatch, 'status'>) =>
  status === 'live' || status === 'half_time';

/** Returns the sort rank of a round: running rounds first, then unfinished ones, then finished ones. */
const roundRank = (matches: Pick<SportMatch, 'status'>[]) =>
  matches.some(isMatchRunning) ? 0 : matches.some(({ status }) => status !== 'completed') ? 1 : 2;

export function groupByRound(fixtures: readonly SportMatch[]): MatchRound[] {
  const rounds = new Map<string, SportMatch[]>();
  for (const match of fixtures) {
    const name = match.round?.trim() || 'Fixtures';
    rounds.set(name, [...(rounds.get(name) ?? []), match]);
  }
  return [...rounds]
    .map(([name, matches]) => ({
      name,
      matches: [...matches].sort((a, b) => Number(isMatchRunning(b)) - Number(isMatchRunning(a))),
    }))
    .sort((a, b) => roundRank(a.matches) - roundRank(b.matches));
}

export const MATCH_STATUS_LABELS: Record<string, string> = {
  scheduled: 'Scheduled',
  live: 'Live',
  half_time: 'Half time',
  completed: 'Full time',
  postponed: 'Postponed',
};

/** Returns the selectable match statuses. Half-time exists only in sports with halves or quarters. */
export const matchStatusesOf = ({ period_label }: SportMeta): MatchStatus[] =>
  period_label === 'Half' || period_label === 'Quarter'
    ? ['scheduled', 'live', 'half_time', 'completed']
    : ['scheduled', 'live', 'completed'];

/**
 * Returns the initial status in the score form:
 * - An unstarted match becomes live around its time, or completed if the event is over.
 * - Two hours of tolerance cover matches that run late.
 * - Long before the event, or after a cancellation, the status stays the same.
 */
export function suggestedMatchStatus(
  event: Event,
  { status, started_at }: Pick<SportMatch, 'status' | 'started_at'>,
  now: Date,
): MatchStatus {
  if (status === 'scheduled' || status === 'postponed') {
    // A postponed match waits for its new date, even if that is unknown and its score is corrected earlier.
    const isAhead =
      (!!event.event_date || status === 'postponed') &&
      !hasBegun(event, new Date(now.getTime() + 2 * HOUR_MS));
    if (isAhead || event.status === 'cancelled') return status;
    return isOver(event, new Date(now.getTime() - 2 * HOUR_MS)) ? 'completed' : 'live';
  }
  const isLeftRunning =
    isDoorClosed(event, now) && now.getTime() - Date.parse(started_at ?? '') > 6 * HOUR_MS;
  return isLeftRunning ? 'completed' : (status as MatchStatus);
}

/** Returns the noun for participants of this sport. */
export const participantNoun = ({ team_sport }: SportMeta) => (team_sport ? 'Team' : 'Athlete');

const side = (team: SportMatch['home_team'], fallback: string) => team?.name ?? fallback;
export const sideNamesOf = ({ home_team, away_team }: SportMatch, [home, away] = ['?', '?']) =>
  [side(home_team, home), side(away_team, away)] as const;
