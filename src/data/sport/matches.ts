import { backendClient } from '../../core/backend/backendClient';
import { callRead, twice } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { openRowFeed } from '../../core/backend/useRowFeed';
import { eventTable, type NewIn, storedOf } from '../kit/eventTable';
import { MatchCache, withCache } from '../kit/twoLevelCache';
import type { Row } from '../records';
import { type Fixture, generateKnockout, generateRoundRobin } from './fixtures';
import type { SportTeam } from './teams';

export type MatchStatus = 'scheduled' | 'live' | 'half_time' | 'completed' | 'postponed';
export type MatchSide = Pick<SportTeam, 'id' | 'name' | 'short_name' | 'logo_url' | 'color1'>;
export type SportMatch = Row<'sport_matches'> & {
  home_team: MatchSide | null;
  away_team: MatchSide | null;
  sport_groups?: { name: string } | null;
};

const SIDE = 'id, name, short_name, logo_url, color1';
const SIDES = `home_team:sport_teams!sport_matches_home_team_id_fkey(${SIDE}), away_team:sport_teams!sport_matches_away_team_id_fkey(${SIDE})`;

const matches = eventTable('sport_matches', [['round_number'], ['match_number']], {
  columns: `*, ${SIDES}, sport_groups(name)`,
});

/** What a coach changed. The other side is left as it is: somebody else may be counting it. */
export interface ScoreChange {
  home_score?: number | null;
  away_score?: number | null;
  status?: MatchStatus;
  current_minute?: number;
}

const change = (matchId: string, fields: ScoreChange & { match_data?: unknown; started_at?: string }) =>
  matches.update(matchId, fields as object) as unknown as Promise<SportMatch>;

/**
 * The matches of an event. One write is all that a score needs: result, next round, table and card follow in the database,
 * and so does the end of a match that is won by sets.
 */
export const MatchManager = {
  listFixtures: matches.list as unknown as (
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
            .select(`*, ${SIDES}` as '*')
            .eq('id', matchId)
            .maybeSingle(),
        ) as Promise<SportMatch | null | undefined>,
      (match) => MatchCache.saveMatch(matchId, match),
    ),

  create: (eventId: string, fields: NewIn<'sport_matches'>) => matches.create(eventId, fields),

  /** All or none. Whoever has nobody to play against goes on at once. */
  async bulkCreateFixtures(eventId: string, fixtures: readonly Fixture[]) {
    await storedOf(
      'MatchManager.bulkCreateFixtures',
      backendClient.from('sport_matches').insert(fixtures.map((one) => ({ ...one, event_id: eventId }))),
    );
    return MatchManager.listFixtures(eventId);
  },
  generateRoundRobin,
  generateKnockout,
  delete: matches.delete,

  kickOff: (matchId: string) =>
    change(matchId, { status: 'live', started_at: new Date().toISOString(), current_minute: 0 }),
  setHalfTime: (matchId: string) => change(matchId, { status: 'half_time' }),
  resumeFromHalfTime: (matchId: string) => change(matchId, { status: 'live' }),

  /** `seen` is the match as the coach saw it. What others changed since, and this phone didn't hear of, is not written over. */
  async updateScore(seen: SportMatch, fields: ScoreChange): Promise<SportMatch> {
    const columns = Object.keys(fields) as (keyof ScoreChange)[];
    if (!columns.length) return change(seen.id, fields);
    const writeOver = (match: SportMatch) => {
      const request = backendClient.from('sport_matches').update(fields).eq('id', seen.id);
      for (const column of columns)
        request.filter(column, match[column] === null ? 'is' : 'eq', match[column]);
      return request.select(`*, ${SIDES}` as '*');
    };
    const stored = await storedOf(
      'MatchManager.updateScore',
      twice(() => writeOver(seen).maybeSingle()),
    );
    if (stored) return stored as SportMatch;

    const now = await MatchManager.getMatch(seen.id, true);
    // The same goal from another phone, or from an earlier try whose answer got lost.
    if (now && columns.every((column) => now[column] === fields[column])) return now;
    // Two count the first goals of a match, one for each side: both have it begin, from nothing to nothing.
    const isTheirs = (column: keyof ScoreChange) =>
      now && (now[column] || 0) !== (seen[column] || 0) && now[column] !== fields[column];
    if (columns.some(isTheirs)) throw new Error('Somebody else changed this score. Look again, then save.');
    return storedOf('MatchManager.updateScore', writeOver(now ?? seen).single()) as Promise<SportMatch>;
  },
  submitResult: (matchId: string, home_score: number, away_score: number) =>
    change(matchId, { home_score, away_score, status: 'completed' }),
  updateMatchData: (matchId: string, match_data: Record<string, unknown>) => change(matchId, { match_data }),

  manualRecomputeTable: async (eventId: string): Promise<void> => {
    await storedOf(
      'MatchManager.manualRecomputeTable',
      backendClient.rpc('recompute_league_table', { p_event_id: eventId }),
    );
  },
};

interface LiveMatch {
  onScore?: (match: Row<'sport_matches'>) => void;
  onStatus?: (status: string, match: Row<'sport_matches'>) => void;
  onEvent?: (incident: Row<'sport_match_events'>) => void;
}

/** Follows one match; answers how to stop. */
export const subscribeToLiveMatch = (matchId: string, { onScore, onStatus, onEvent }: LiveMatch) =>
  openRowFeed(`live_match:${matchId}`, [
    {
      table: 'sport_matches',
      event: 'UPDATE',
      filter: `id=eq.${matchId}`,
      onRow(told) {
        const [match, before] = [told.new, told.old] as Row<'sport_matches'>[];
        if (match.home_score !== before.home_score || match.away_score !== before.away_score)
          onScore?.(match);
        if (match.status !== before.status) onStatus?.(match.status, match);
      },
    },
    {
      table: 'sport_match_events',
      event: 'INSERT',
      filter: `match_id=eq.${matchId}`,
      onRow: (told) => onEvent?.(told.new as Row<'sport_match_events'>),
    },
  ]);

type Functions = Database['public']['Functions'];

/** What happens in a match. A knock-out ends it, and a name that one athlete has is that athlete's. */
const incidents = eventTable('sport_match_events', [['minute'], ['created_at']]);
export const MatchEventManager = {
  list: (eventId: string, matchId: string) => incidents.list(eventId, { match_id: matchId }),
  log: (matchId: string, eventId: string, fields: Omit<NewIn<'sport_match_events'>, 'match_id'>) =>
    incidents.create(eventId, { ...fields, match_id: matchId }),
  delete: incidents.delete,

  /** Counted up where the score is stored: two at once are two, and one sent again under its `id` is one. */
  logGoal: (
    matchId: string,
    isHome: boolean,
    { player, minute, id }: { player?: string; minute?: number; id?: string } = {},
  ) =>
    storedOf(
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
