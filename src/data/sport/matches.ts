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

/** What a coach changed. The other side is left as it is: somebody else may be counting it. */
export interface ScoreChange {
  home_score?: number | null;
  away_score?: number | null;
  status?: MatchStatus;
  current_minute?: number;
}

const updateMatch = (matchId: string, fields: ScoreChange & { match_data?: unknown; started_at?: string }) =>
  matchTable.update(matchId, fields as object) as unknown as Promise<SportMatch>;

/**
 * The matches of an event. One write is all that a score needs: result, next round, table and card follow in the database,
 * and so does the end of a match that is won by sets.
 */
export const MatchManager = {
  listFixtures: matchTable.list as unknown as (
    eventId: string,
    only?: { status?: MatchStatus; round?: string },
  ) => Promise<SportMatch[] | undefined>,

  /** `isFresh` passes the copy by: for what was just changed. */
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

  /** All or none. Whoever has nobody to play against goes on at once. */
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

  /** `seen` is the match as the coach saw it. What others changed since, and this phone didn't hear of, is not written over. */
  async updateScore(knownMatch: SportMatch, fields: ScoreChange): Promise<SportMatch> {
    const columns = Object.keys(fields) as (keyof ScoreChange)[];
    if (!columns.length) return updateMatch(knownMatch.id, fields);
    const writeOver = (match: SportMatch) => {
      const request = backendClient.from('sport_matches').update(fields).eq('id', knownMatch.id);
      for (const column of columns)
        request.filter(column, match[column] === null ? 'is' : 'eq', match[column]);
      return request.select(`*, ${MATCH_TEAMS}` as '*');
    };
    const updatedMatch = await storedOrThrow(
      'MatchManager.updateScore',
      retryOnce(() => writeOver(knownMatch).maybeSingle()),
    );
    if (updatedMatch) return updatedMatch as SportMatch;

    const now = await MatchManager.getMatch(knownMatch.id, true);
    // The same goal from another phone, or from an earlier try whose answer got lost.
    if (now && columns.every((column) => now[column] === fields[column])) return now;
    // Two count the first goals of a match, one for each side: both have it begin, from nothing to nothing.
    const isTheirs = (column: keyof ScoreChange) =>
      now && (now[column] || 0) !== (knownMatch[column] || 0) && now[column] !== fields[column];
    if (columns.some(isTheirs)) throw new Error('Somebody else changed this score. Look again, then save.');
    return storedOrThrow(
      'MatchManager.updateScore',
      writeOver(now ?? knownMatch).single(),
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

/** Follows one match; answers how to stop. */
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

/** What happens in a match. A knock-out ends it, and a name that one athlete has is that athlete's. */
const incidentTable = eventTable('sport_match_events', [['minute'], ['created_at']]);
export const MatchEventManager = {
  list: (eventId: string, matchId: string) => incidentTable.list(eventId, { match_id: matchId }),
  log: (matchId: string, eventId: string, fields: Omit<NewRow<'sport_match_events'>, 'match_id'>) =>
    incidentTable.create(eventId, { ...fields, match_id: matchId }),
  delete: incidentTable.delete,

  /** Counted up where the score is stored: two at once are two, and one sent again under its `id` is one. */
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
