import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore } from '../../core/backend/requests';
import { watchRowChanges } from '../../core/backend/useRowChanges';
import { readEventCounts } from '../events/eventCounts';
import { EventFollows } from '../events/eventFollows';
import { eventTable, type NewRow, storedOrThrow } from '../kit/eventTable';
import { MatchCache, withCache } from '../kit/twoLevelCache';
import type { ColumnsIn, Insert, Row, RpcResult } from '../records';
import { MatchManager, type MatchTeam } from './matches';

/** Manages individual competitors. Only the event's team can read them. */
export const AthleteManager = eventTable('sport_athletes', [['seed'], ['name']]);

const resultTable = eventTable('sport_individual_results', [['finish_position'], ['result_score']], {
  columns: '*, sport_athletes(name, bib_number, photo_url, nationality, sport_teams(name, logo_url))',
});
type Result = Row<'sport_individual_results'>;

export const IndividualResultsManager = {
  list: (eventId: string, discipline?: string) => resultTable.list(eventId, discipline ? { discipline } : {}),
  submit: resultTable.create,
  update: resultTable.update,
  bulkSubmit: (eventId: string, rows: readonly NewRow<'sport_individual_results'>[]): Promise<Result[]> =>
    storedOrThrow(
      'IndividualResultsManager.bulkSubmit',
      backendClient
        .from('sport_individual_results')
        .insert(rows.map((row) => ({ ...row, event_id: eventId })))
        .select(),
    ),
  async getDisciplines(eventId: string): Promise<string[] | undefined> {
    const all = await resultTable.list(eventId);
    return all && [...new Set(all.flatMap(({ discipline }) => discipline ?? []))].sort();
  },
};

export type LeagueTableRow = Row<'sport_league_table'> & {
  sport_teams: (MatchTeam & { color2: string | null }) | null;
};

/** Reads the league table. The database updates it with every score. */
export const TableManager = {
  /** Returns the league table. `isFresh` skips the cache unless the request fails. */
  get(eventId: string, groupId?: string | null, isFresh = false): Promise<LeagueTableRow[] | null> {
    const key = groupId ? `${eventId}:${groupId}` : eventId;
    return withCache<LeagueTableRow[]>(
      async () => (isFresh ? null : MatchCache.getLeagueTable(key)),
      () => MatchCache.getLeagueTableStale(key),
      () =>
        callRead('TableManager.get', () =>
          backendClient
            .from('sport_league_table')
            .select('*, sport_teams(id, name, short_name, logo_url, color1, color2)')
            .match({ event_id: eventId, ...(groupId && { group_id: groupId }) })
            .order('position'),
        ),
      (rows) => MatchCache.saveLeagueTable(key, rows),
    );
  },
  recompute: MatchManager.manualRecomputeTable,
};

type Performer = Row<'sport_top_performers'>;

export const StatsManager = {
  getTopPerformers: (eventId: string, category?: string): Promise<Performer[] | undefined> =>
    callRead('StatsManager.getTopPerformers', () =>
      backendClient
        .from('sport_top_performers')
        .select()
        .match({ event_id: eventId, ...(category && { category }) })
        .order('position'),
    ),
  upsertPerformer: (eventId: string, fields: Omit<Insert<'sport_top_performers'>, 'event_id'>) =>
    storedOrThrow(
      'StatsManager.upsertPerformer',
      backendClient
        .from('sport_top_performers')
        .upsert({ ...fields, event_id: eventId, updated_at: new Date().toISOString() })
        .select()
        .single(),
    ),
  /**
   * Recalculates the top scorers. Returns an empty list if there are no goals; the stored list then stays
   * unchanged.
   */
  recomputeTopScorers: (eventId: string): Promise<Performer[]> =>
    storedOrThrow(
      'StatsManager.recomputeTopScorers',
      backendClient.rpc('recompute_top_scorers', { p_event_id: eventId }),
    ),
};

/** Omits `author_id`, because clients may not read which team member wrote an entry. */
const COMMENTARY_COLUMNS = 'id, event_id, match_id, text, body, minute, event_type, created_at';
export type CommentaryEntry = Pick<Row<'sport_live_commentary'>, ColumnsIn<typeof COMMENTARY_COLUMNS>>;
const lines = eventTable('sport_live_commentary', [['created_at']], {
  isFinal: true,
  columns: COMMENTARY_COLUMNS,
});

export const CommentaryManager = {
  /** Returns the newest entries, oldest first. `isFresh` skips the cache unless the request fails. */
  list: (matchId: string, limit = 50, isFresh = false): Promise<CommentaryEntry[] | null> =>
    withCache<CommentaryEntry[]>(
      async () => (isFresh ? null : MatchCache.getCommentary(matchId)),
      () => MatchCache.getCommentaryStale(matchId),
      async () => {
        const newest = await callRead('CommentaryManager.list', () =>
          backendClient
            .from('sport_live_commentary')
            .select(COMMENTARY_COLUMNS)
            .eq('match_id', matchId)
            .order('created_at', { ascending: false })
            .limit(limit),
        );
        return newest?.reverse();
      },
      (entries) => MatchCache.saveCommentary(matchId, entries),
    ),
  /** Adds an entry. A client-generated `id` prevents duplicates on retry. */
  post: (
    matchId: string,
    eventId: string,
    authorId: string,
    fields: Omit<NewRow<'sport_live_commentary'>, 'match_id' | 'author_id'>,
  ) => lines.create(eventId, { ...fields, match_id: matchId, author_id: authorId }),
  delete: lines.delete,
  /** Subscribes to new entries. `onMissed` is called after a reconnect, when entries may have been missed. */
  subscribeToMatch: (matchId: string, onEntry: (entry: CommentaryEntry) => void, onMissed?: () => void) =>
    watchRowChanges(
      `commentary:${matchId}`,
      [
        {
          table: 'sport_live_commentary',
          event: 'INSERT',
          filter: `match_id=eq.${matchId}`,
          onRow: ({ new: entry }) => onEntry(entry as CommentaryEntry),
        },
      ],
      { reload: onMissed, resubscribe: true },
    ),
};

export type MatchPhoto = RpcResult<'match_pictures'>[number] & {
  profiles: { username: string | null } | null;
};

/** Manages photos of matches. */
export const SportMediaManager = {
  /** Returns the photos, newest first, without removed ones. */
  list: (eventId: string, matchId?: string | null, limit = 100): Promise<MatchPhoto[] | undefined> =>
    callRead('SportMediaManager.list', () =>
      backendClient.rpc('match_pictures', {
        p_event_id: eventId,
        p_match_id: matchId ?? undefined,
        p_limit: limit,
      }),
    ) as Promise<MatchPhoto[] | undefined>,
  /** Adds a file that is already uploaded. */
  upload: (
    eventId: string,
    uploaderId: string,
    fields: Omit<Insert<'sport_media'>, 'event_id' | 'uploader_id'>,
  ) =>
    storedOrThrow(
      'SportMediaManager.upload',
      backendClient
        .from('sport_media')
        .insert({ ...fields, event_id: eventId, uploader_id: uploaderId })
        .select('id')
        .single(),
    ),
  /** Returns the IDs of the photos that the viewer likes. */
  async readLiked(ids: readonly string[], userId: string | null): Promise<string[] | undefined> {
    if (!userId || !ids.length) return [];
    const rows = await callRead('SportMediaManager.readLiked', () =>
      backendClient
        .from('sport_media_likes')
        .select('media_id')
        .eq('user_id', userId)
        .in('media_id', [...ids]),
    );
    return rows?.map(({ media_id }) => media_id);
  },
  /** Adds or removes a like. */
  like: (mediaId: string, on: boolean) =>
    callStore('SportMediaManager.like', () =>
      backendClient.rpc('like_match_photo', { p_photo_id: mediaId, p_on: on }),
    ),
};

/** Manages followers, who are notified about goals, results and fixtures. */
export const SportFollowerManager = {
  follow: (eventId: string, userId: string, teamId: string | null = null) =>
    EventFollows.save({ eventId, userId, isSport: true }, {}, teamId),
  unfollow: (eventId: string, userId: string) => EventFollows.remove({ eventId, userId, isSport: true }),
  isFollowing: (eventId: string, userId: string) =>
    callRead('SportFollowerManager.isFollowing', () =>
      backendClient
        .from('sport_event_followers')
        .select('id, team_id')
        .match({ event_id: eventId, user_id: userId })
        .maybeSingle(),
    ),
  getFollowerCount: async (eventId: string) => (await readEventCounts(eventId))?.sport_followers,
};
