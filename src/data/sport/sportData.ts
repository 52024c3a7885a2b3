import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { openRowFeed } from '../../core/backend/useRowFeed';
import { readEventCounts } from '../events/eventCounts';
import { EventFollows } from '../events/eventFollows';
import { eventTable, type NewIn, storedOf } from '../kit/eventTable';
import { storedCount } from '../kit/storedCount';
import { MatchCache, withCache } from '../kit/twoLevelCache';
import type { Answer, ColumnsIn, Insert, Row } from '../records';
import { MatchManager, type MatchSide } from './matches';

/** Who competes by themselves; for the event's team alone. */
export const AthleteManager = eventTable('sport_athletes', [['seed'], ['name']]);

const results = eventTable('sport_individual_results', [['finish_position'], ['result_score']], {
  columns: '*, sport_athletes(name, bib_number, photo_url, nationality, sport_teams(name, logo_url))',
});
type Result = Row<'sport_individual_results'>;

export const IndividualResultsManager = {
  list: (eventId: string, discipline?: string) => results.list(eventId, discipline ? { discipline } : {}),
  submit: results.create,
  update: results.update,
  bulkSubmit: (eventId: string, rows: readonly NewIn<'sport_individual_results'>[]): Promise<Result[]> =>
    storedOf(
      'IndividualResultsManager.bulkSubmit',
      backendClient
        .from('sport_individual_results')
        .insert(rows.map((row) => ({ ...row, event_id: eventId })))
        .select(),
    ),
  async getDisciplines(eventId: string): Promise<string[] | undefined> {
    const all = await results.list(eventId);
    return all && [...new Set(all.flatMap(({ discipline }) => discipline ?? []))].sort();
  },
};

export type TableLine = Row<'sport_league_table'> & {
  sport_teams: (MatchSide & { color2: string | null }) | null;
};

/** How the teams stand. The database keeps it true with every score. */
export const TableManager = {
  /** `isFresh` passes the copy by, which then only helps when nothing can be read. */
  get(eventId: string, groupId?: string | null, isFresh = false): Promise<TableLine[] | null> {
    const key = groupId ? `${eventId}:${groupId}` : eventId;
    return withCache<TableLine[]>(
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
      (lines) => MatchCache.saveLeagueTable(key, lines),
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
    storedOf(
      'StatsManager.upsertPerformer',
      backendClient
        .from('sport_top_performers')
        .upsert({ ...fields, event_id: eventId, updated_at: new Date().toISOString() })
        .select()
        .single(),
    ),
  /** Without a goal it answers nothing, and the list stays. */
  recomputeTopScorers: (eventId: string): Promise<Performer[]> =>
    storedOf(
      'StatsManager.recomputeTopScorers',
      backendClient.rpc('recompute_top_scorers', { p_event_id: eventId }),
    ),
};

/** Who of the team wrote it is known to the database alone. */
const LINE = 'id, event_id, match_id, text, body, minute, event_type, created_at';
export type CommentaryLine = Pick<Row<'sport_live_commentary'>, ColumnsIn<typeof LINE>>;
const lines = eventTable('sport_live_commentary', [['created_at']], { isFinal: true, columns: LINE });

/** What is told of a match, minute by minute. */
export const CommentaryManager = {
  /** The newest ones, oldest first. `isFresh` as for the table. */
  list: (matchId: string, most = 50, isFresh = false): Promise<CommentaryLine[] | null> =>
    withCache<CommentaryLine[]>(
      async () => (isFresh ? null : MatchCache.getCommentary(matchId)),
      () => MatchCache.getCommentaryStale(matchId),
      async () => {
        const newest = await callRead('CommentaryManager.list', () =>
          backendClient
            .from('sport_live_commentary')
            .select(LINE)
            .eq('match_id', matchId)
            .order('created_at', { ascending: false })
            .limit(most),
        );
        return newest?.reverse();
      },
      (told) => MatchCache.saveCommentary(matchId, told),
    ),
  /** An `id` of the phone's own makes one line of two tries. */
  post: (
    matchId: string,
    eventId: string,
    authorId: string,
    fields: Omit<NewIn<'sport_live_commentary'>, 'match_id' | 'author_id'>,
  ) => lines.create(eventId, { ...fields, match_id: matchId, author_id: authorId }),
  delete: lines.delete,
  /** `onMissed`: after a broken line some may have gone by. */
  subscribeToMatch: (matchId: string, onLine: (line: CommentaryLine) => void, onMissed?: () => void) =>
    openRowFeed(
      `commentary:${matchId}`,
      [
        {
          table: 'sport_live_commentary',
          event: 'INSERT',
          filter: `match_id=eq.${matchId}`,
          onRow: ({ new: line }) => onLine(line as CommentaryLine),
        },
      ],
      { reload: onMissed, resubscribe: true },
    ),
};

export type MatchPicture = Answer<'match_pictures'>[number] & {
  profiles: { username: string | null } | null;
};

/** Pictures of the matches. */
export const SportMediaManager = {
  /** Newest first, without what was taken down. */
  list: (eventId: string, matchId?: string | null, most = 100): Promise<MatchPicture[] | undefined> =>
    callRead('SportMediaManager.list', () =>
      backendClient.rpc('match_pictures', {
        p_event_id: eventId,
        p_match_id: matchId ?? undefined,
        p_limit: most,
      }),
    ) as Promise<MatchPicture[] | undefined>,
  /** For a file that is stored already. */
  upload: (
    eventId: string,
    uploaderId: string,
    fields: Omit<Insert<'sport_media'>, 'event_id' | 'uploader_id'>,
  ) =>
    storedOf(
      'SportMediaManager.upload',
      backendClient
        .from('sport_media')
        .insert({ ...fields, event_id: eventId, uploader_id: uploaderId })
        .select('id')
        .single(),
    ),
  /** Which of these the viewer likes. */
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
  /** Likes it, or no longer. */
  like: (mediaId: string, on: boolean) =>
    storedCount('SportMediaManager.like', () =>
      backendClient.rpc('like_match_photo', { p_photo_id: mediaId, p_on: on }),
    ),
};

/** Who hears of goals, results and fixtures. */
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
