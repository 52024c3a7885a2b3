import { backendClient } from '../../core/backend/backendClient';
import { callRead, retryOnce } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { watchRowChanges } from '../../core/backend/useRowChanges';
import { eventTable, type NewRow, storedOrThrow } from '../kit/eventTable';
import { MatchCache, withCache } from '../kit/twoLevelCache';
import type { Row } from '../records';
import { type Fixture, generateKnockout, generateRoundRobin } from './fixtures';
import type { SportTeam } from './teams';

export type MatchStatus = 'scheduled' | 'live' | 'half_time' | 'completed' | 'postponed';
export type MatchTeam = Pick<SportTeam, 'id' | 'name' | 'short_name' | 'logo_url' | 'color1'>;
export type SportMatch = Row<'sport_matches'> & {
  home_team: MatchTeam | null;
  away_team: MatchTeam | null;
  sport_groups?: { name: string } | null;
};

const TEAM_COLUMNS = 'id, name, short_name, logo_url, color1';
const MATCH_TEAMS = `home_team:sport_teams!sport_matches_home_team_id_fkey(${TEAM_COLUMNS}), away_team:sport_teams!sport_matches_away_team_id_fkey(${TEAM_COLUMNS})`;

const matchTable = eventTable('sport_matches', [['round_number'], ['match_number']], {
  columns: `*, ${MATCH_TEAMS}, sport_groups(name)`,
});

/** Changed fields of a match. Omit the other team's score, because another person may be counting it. */
export interface ScoreChange {
  home_score?: number | null;
  away_score?: number | null;
  status?: MatchStatus;
  current_minute?: number;
}

const updateMatch = (matchId: string, fields: ScoreChange & { match_data?: unknown; started_at?: string }) =>
  matchTable.update(matchId, fields as object) as unknown as Promise<SportMatch>;

/**
 * Manages the matches of an event. After a score update, the database updates the result, the next round, the
 * table and the event card. It also ends matches that are decided by sets.
 */
export const MatchManager = {
  listFixtures: matchTable.list as unknown as (
    eventId: string,
    only?: { status?: MatchStatus; round?: string },
  ) => Promise<SportMatch[] | undefined>,

  /** Returns a match; null if it can't be read. `isFresh` skips the cache, for data that was just changed. */
  getMatch: (matchId: string, isFresh = false): Promise<SportMatch | null> =>
    withCache(
      async () => (isFresh ? null : MatchCache.getMatch(matchId)),
      () => MatchCache.getMatchStale(matchId),
      () =>
        callRead('MatchManager.getMatch', () =>
          backendClient
            .from('sport_matches')
            .select(`*, ${MATCH_TEAMS}` as '*')
            .eq('id', matchId)
            .maybeSingle(),
        ) as Promise<SportMatch | null | undefined>,
      (match) => MatchCache.saveMatch(matchId, match),
    ),

  create: (eventId: string, fields: NewRow<'sport_matches'>) => matchTable.create(eventId, fields),

  /** Inserts all fixtures in one transaction. Teams without an opponent advance automatically. */
  async bulkCreateFixtures(eventId: string, fixtures: readonly Fixture[]) {
    await storedOrThrow(
      'MatchManager.bulkCreateFixtures',
      backendClient
        .from('sport_matches')
        .insert(fixtures.map((fixture) => ({ ...fixture, event_id: eventId }))),
    );
    return MatchManager.listFixtures(eventId);
  },
  generateRoundRobin,
  generateKnockout,
  delete: matchTable.delete,

  kickOff: (matchId: string) =>
    updateMatch(matchId, { status: 'live', started_at: new Date().toISOString(), current_minute: 0 }),
  setHalfTime: (matchId: string) => updateMatch(matchId, { status: 'half_time' }),
  resumeFromHalfTime: (matchId: string) => updateMatch(matchId, { status: 'live' }),

  /**
   * Updates a score only if its fields still equal those in `knownMatch`, so that changes from other devices
   * aren't overwritten.
   */
  async updateScore(knownMatch: SportMatch, fields: ScoreChange): Promise<SportMatch> {
    const columns = Object.keys(fields) as (keyof ScoreChange)[];
    if (!columns.length) return updateMatch(knownMatch.id, fields);
    const overwriteScore = (match: SportMatch) => {
      const request = backendClient.from('sport_matches').update(fields).eq('id', knownMatch.id);
      for (const column of columns)
        request.filter(column, match[column] === null ? 'is' : 'eq', match[column]);
      return request.select(`*, ${MATCH_TEAMS}` as '*');
    };
    const updatedMatch = await storedOrThrow(
      'MatchManager.updateScore',
      retryOnce(() => overwriteScore(knownMatch).maybeSingle()),
    );
    if (updatedMatch) return updatedMatch as SportMatch;

    const now = await MatchManager.getMatch(knownMatch.id, true);
    // Another device or an earlier attempt has already stored the same values.
    if (now && columns.every((column) => now[column] === fields[column])) return now;
    // Two people may count the first goals, one per team, and both also set the start. Treat null and 0 as
    // equal, so that this isn't a conflict.
    const isTheirs = (column: keyof ScoreChange) =>
      now && (now[column] || 0) !== (knownMatch[column] || 0) && now[column] !== fields[column];
    if (columns.some(isTheirs)) throw new Error('Somebody else changed this score. Look again, then save.');
    return storedOrThrow(
      'MatchManager.updateScore',
      overwriteScore(now ?? knownMatch).single(),
    ) as Promise<SportMatch>;
  },
  submitResult: (matchId: string, home_score: number, away_score: number) =>
    updateMatch(matchId, { home_score, away_score, status: 'completed' }),
  updateMatchData: (matchId: string, match_data: Record<string, unknown>) =>
    updateMatch(matchId, { match_data }),

  manualRecomputeTable: async (eventId: string): Promise<void> => {
    await storedOrThrow(
      'MatchManager.manualRecomputeTable',
      backendClient.rpc('recompute_league_table', { p_event_id: eventId }),
    );
  },
};

interface LiveMatchHandlers {
  onScore?: (match: Row<'sport_matches'>) => void;
  onStatus?: (status: string, match: Row<'sport_matches'>) => void;
  onEvent?: (incident: Row<'sport_match_events'>) => void;
}

/** Subscribes to one match. Returns an unsubscribe function. */
export const subscribeToLiveMatch = (matchId: string, { onScore, onStatus, onEvent }: LiveMatchHandlers) =>
  watchRowChanges(`live_match:${matchId}`, [
    {
      table: 'sport_matches',
      event: 'UPDATE',
      filter: `id=eq.${matchId}`,
      onRow(change) {
        const [match, before] = [change.new, change.old] as Row<'sport_matches'>[];
        if (match.home_score !== before.home_score || match.away_score !== before.away_score)
          onScore?.(match);
        if (match.status !== before.status) onStatus?.(match.status, match);
      },
    },
    {
      table: 'sport_match_events',
      event: 'INSERT',
      filter: `match_id=eq.${matchId}`,
      onRow: (change) => onEvent?.(change.new as Row<'sport_match_events'>),
    },
  ]);

type Functions = Database['public']['Functions'];

/**
 * Goals, cards and other match events. The database ends a match after a knockout and links player names to
 * athletes if they are unique.
 */
const incidentTable = eventTable('sport_match_events', [['minute'], ['created_at']]);
export const MatchEventManager = {
  list: (eventId: string, matchId: string) => incidentTable.list(eventId, { match_id: matchId }),
  log: (matchId: string, eventId: string, fields: Omit<NewRow<'sport_match_events'>, 'match_id'>) =>
    incidentTable.create(eventId, { ...fields, match_id: matchId }),
  delete: incidentTable.delete,

  /**
   * Increments the score in the database, so that simultaneous goals are both counted. The `id` prevents
   * duplicates on retry.
   */
  logGoal: (
    matchId: string,
    isHome: boolean,
    { player, minute, id }: { player?: string; minute?: number; id?: string } = {},
  ) =>
    storedOrThrow(
      'MatchEventManager.logGoal',
      backendClient.rpc('log_goal', {
        p_match_id: matchId,
        p_is_home: isHome,
        p_player_name: player,
        p_minute: minute,
        p_id: id,
      } satisfies Functions['log_goal']['Args']),
    ) as unknown as Promise<{ homeScore: number; awayScore: number }>,
};
