import type { PostgrestSingleResponse } from '@supabase/supabase-js';
import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite, retryOnce, writeWithRetry } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { toSearchText } from '../events/feeds/eventQuery';
import { dataOrThrow } from '../kit/dataOrThrow';
import { hasRow } from '../kit/hasRow';
import { removeRow } from '../kit/removeRow';
import type { ColumnsIn, Row, Update } from '../records';

/** What everybody may read of an identity: all but the date of birth, who made it and whose it is while young. */
const PLAYER_COLUMNS =
  'id, full_name, known_as, category, sport_type, headline, primary_position, nationality, region, photo_url, age, claimer_id, is_claimed, metrics, current_club_id, is_verified, career_goals, career_assists, career_apps, career_rating, career_events, career_awards, follower_count, created_at, updated_at';

export type Player = Pick<Row<'players'>, ColumnsIn<typeof PLAYER_COLUMNS>>;
export type TopPlayer = Database['public']['Functions']['search_top_players']['Returns'][number];

type OptionalId = string | null | undefined;
type PlayerIdResponse = PostgrestSingleResponse<string | null>;

/** What its claimer, or before that its maker, says of an identity. */
export interface PlayerDetails {
  full_name: string;
  known_as: string | null;
  headline: string | null;
  category: string | null;
  primary_position: string | null;
  date_of_birth: string | null;
  nationality: string | null;
  region: string | null;
  photo_url: string | null;
}

interface TagRequest {
  /** From the phone, as that of a new identity: what is sent again is stored once. */
  id: string;
  eventId: string;
  playerId: string;
  role: string;
  teamSide?: 'home' | 'away' | null;
  /** For somebody who has no identity yet. */
  newName?: string;
  category?: string | null;
  sportType?: string | null;
  /** The account of the card's owner, if the team means that account: they then count as a performer. */
  accountId?: string;
}

interface TopPlayersFilter {
  category?: string | null;
  sport?: string | null;
  metric?: string;
  region?: string | null;
  position?: string | null;
  minAge?: number | null;
  maxAge?: number | null;
  limit?: number;
}

const GUEST_COLUMNS =
  'id, event_id, player_id, user_id, guest_name, role, team_side, club_id, rating, placement, award, like_count, created_at';
const GUEST_PLAYER_COLUMNS =
  'id, full_name, known_as, photo_url, primary_position, age, career_goals, career_rating, is_verified, is_claimed';
const CLUB_COLUMNS = 'name, short_name, logo_url';
const RETRY_OPTIONS = { attemptsPerTier: 2 };

export const TalentEngine = {
  /** Null when there is none, undefined when it could not be read. */
  getPlayer: (playerId: string) =>
    callRead('TalentEngine.getPlayer', () =>
      backendClient
        .from('players')
        .select(
          `${PLAYER_COLUMNS}, current_club:clubs(id, name, short_name, logo_url, city, country)` as const,
        )
        .eq('id', playerId)
        .maybeSingle(),
    ),

  /** The private fields of a player for its owner and maker; null for everybody else. Only `can_edit` brings more than name and age. */
  async getOwnWords(playerId: string) {
    const rows = await callRead('TalentEngine.getOwnWords', () =>
      backendClient.rpc('own_player', { p_player_id: playerId }),
    );
    return rows && (rows[0] ?? null);
  },

  /** Which identity the user has claimed, as far as others may know. */
  findPlayerOf: (userId: string): Promise<string | null> =>
    callRead(
      'TalentEngine.findPlayerOf',
      () => backendClient.rpc('player_of', { p_user_id: userId }) as PromiseLike<PlayerIdResponse>,
      null,
    ),

  async getPlayerByUser(userId: string): Promise<Player | null> {
    const id = await TalentEngine.findPlayerOf(userId);
    return id ? ((await TalentEngine.getPlayer(id)) ?? null) : null;
  },

  /** Times at clubs and figures of seasons, the latest first; undefined when they could not be read. */
  async getCareer(playerId: string) {
    const [spells, seasons] = await Promise.all([
      callRead('TalentEngine.getSpells', () =>
        backendClient
          .from('player_team_spells')
          .select(`*, club:clubs(${CLUB_COLUMNS}), season:seasons(name)` as const)
          .eq('player_id', playerId)
          .order('joined_at', { ascending: false }),
      ),
      callRead('TalentEngine.getSeasons', () =>
        backendClient
          .from('player_season_stats')
          .select('*, season:seasons(name), competition:competitions(name)')
          .eq('player_id', playerId)
          .order('updated_at', { ascending: false }),
      ),
    ]);
    return spells && seasons && { spells, seasons };
  },

  getRecentRatings: (playerId: string, limit = 10) =>
    callRead('TalentEngine.getRecentRatings', () =>
      backendClient.rpc('player_ratings', { p_player_id: playerId, p_limit: limit }),
    ),

  /** For whoever claimed the card, and admins: the rating itself stays. */
  removeNote: (ratingId: string) =>
    writeWithRetry('TalentEngine.removeNote', () =>
      backendClient.rpc('remove_rating_note', { p_rating_id: ratingId }),
    ),

  async isFollowing(playerId: string, userId: OptionalId): Promise<boolean | undefined> {
    if (!userId) return false;
    return hasRow('TalentEngine.isFollowing', 'player_followers', {
      player_id: playerId,
      follower_id: userId,
    });
  },

  /** Answers whether the user follows from now on. */
  async toggleFollow(playerId: string, followerId: OptionalId, isFollowing: boolean): Promise<boolean> {
    if (!followerId) return false;
    const row = { player_id: playerId, follower_id: followerId };
    const done = await callWrite(
      'TalentEngine.toggleFollow',
      [
        () =>
          isFollowing
            ? backendClient.from('player_followers').delete().match(row)
            : backendClient
                .from('player_followers')
                .upsert(row, { onConflict: 'player_id,follower_id', ignoreDuplicates: true }),
      ],
      RETRY_OPTIONS,
    );
    return done !== isFollowing;
  },

  /** What somebody thought of the identity as a whole, to be changed. */
  getOwnRating: async (playerId: string, userId: OptionalId) =>
    userId
      ? callRead('TalentEngine.getOwnRating', () =>
          backendClient
            .from('player_match_ratings')
            .select('rating, note')
            .match({ player_id: playerId, rater_id: userId })
            .is('match_id', null)
            .maybeSingle(),
        )
      : null,

  /** One rating a person, for the identity as a whole or for one match; the latest counts. */
  async ratePlayer(rated: {
    playerId: string;
    matchId?: string | null;
    eventId?: string | null;
    raterId: OptionalId;
    rating: number | string;
    note?: string;
  }): Promise<boolean> {
    const { playerId, matchId = null, eventId = null, raterId, rating, note = '' } = rated;
    if (!raterId) return false;
    return callWrite(
      'TalentEngine.ratePlayer',
      [
        () =>
          backendClient.from('player_match_ratings').upsert(
            {
              player_id: playerId,
              match_id: matchId,
              event_id: eventId,
              rater_id: raterId,
              rating: Math.min(10, Math.max(0, Number(rating) || 0)),
              note: [...note].slice(0, 280).join(''),
            },
            { onConflict: 'player_id,match_id,rater_id' },
          ),
      ],
      RETRY_OPTIONS,
    );
  },

  /** False when somebody else was faster, or this person has claimed another one. Raises the backend's refusal of a young player's card. */
  async claimPlayer(playerId: string, userId: OptionalId): Promise<boolean> {
    if (!userId) return false;
    return callWrite(
      'TalentEngine.claimPlayer',
      [() => backendClient.from('players').update({ user_id: userId }).eq('id', playerId).select('id')],
      { ...RETRY_OPTIONS, throwsRefusal: true },
    );
  },

  /**
   * By the full name or the one they are known by; undefined when nothing could be read. Who has claimed theirs stands first, then
   * who has been on most often: few are shown, and each host who doesn't find an act makes another card of the same name.
   */
  async searchPlayers(query: string, limit = 12) {
    const text = toSearchText(query);
    if (!text) return [];
    const players = await callRead('TalentEngine.searchPlayers', () =>
      backendClient.rpc('find_players', { p_text: text, p_limit: limit }),
    );
    const owners = players?.flatMap(({ claimer_id }) => claimer_id ?? []) ?? [];
    const accounts = owners.length
      ? await callRead('TalentEngine.searchPlayers', () =>
          backendClient.from('profiles').select('id, username').in('id', owners),
        )
      : [];
    if (!accounts) return undefined;
    return players?.map(({ claimer_id, ...player }) => ({
      ...player,
      /** The card's owner, if the viewer may see them. */
      account: accounts.find(({ id }) => id === claimer_id) ?? null,
    }));
  },

  /** What is left out stays as it is. */
  updateTalent: (playerId: string, { region, photo_url, ...fields }: Partial<PlayerDetails>) =>
    callWrite(
      'TalentEngine.updateTalent',
      [
        () =>
          backendClient
            .from('players')
            .update({
              ...fields,
              own_region: region,
              own_photo_url: photo_url,
              updated_at: new Date().toISOString(),
            })
            .eq('id', playerId)
            .select('id'),
      ],
      RETRY_OPTIONS,
    ),

  /** Undefined when they could not be read. */
  getEventGuests: (eventId: string) =>
    callRead('TalentEngine.getEventGuests', () =>
      backendClient
        .from('event_guests')
        .select(
          `${GUEST_COLUMNS}, player:players(${GUEST_PLAYER_COLUMNS}), profile:profiles(username, avatar_url)` as const,
        )
        .eq('event_id', eventId)
        .order('created_at'),
    ),

  /** The guests under 18, whom the page shows only to the event's team; undefined when they could not be read. */
  getYoungGuests: (eventId: string) =>
    callRead('TalentEngine.getYoungGuests', () => backendClient.rpc('young_guests', { p_event_id: eventId })),

  /** Somebody new gets an identity, and who plays competes: all of it is stored, or nothing. Raises why not. */
  async tagGuest({
    id,
    eventId,
    playerId,
    role,
    teamSide,
    newName,
    category,
    sportType,
    accountId,
  }: TagRequest) {
    await dataOrThrow(
      retryOnce(() =>
        backendClient.rpc('tag_guest', {
          p_id: id,
          p_event_id: eventId,
          p_player_id: playerId,
          p_role: role,
          p_team_side: teamSide ?? undefined,
          p_new_name: newName,
          p_category: category ?? undefined,
          p_sport_type: sportType ?? undefined,
          p_account_id: accountId,
        }),
      ),
    );
  },

  updateGuest: (guestId: string, fields: Update<'event_guests'> = {}) =>
    callWrite(
      'TalentEngine.updateGuest',
      [() => backendClient.from('event_guests').update(fields).eq('id', guestId).select('id')],
      RETRY_OPTIONS,
    ),

  removeGuest: (guestId: string) => removeRow('TalentEngine.removeGuest', 'event_guests', { id: guestId }),

  /** Undefined when the board could not be read. */
  searchTopPlayers: (search: TopPlayersFilter): Promise<TopPlayer[] | undefined> =>
    callRead('TalentEngine.searchTopPlayers', () =>
      backendClient.rpc('search_top_players', {
        p_category: search.category ?? undefined,
        p_metric: search.metric ?? 'rating',
        p_region: search.region ?? undefined,
        p_position: search.position ?? undefined,
        p_min_age: search.minAge ?? undefined,
        p_max_age: search.maxAge ?? undefined,
        p_sport: search.sport ?? undefined,
        p_limit: search.limit ?? 10,
      }),
    ),
};
