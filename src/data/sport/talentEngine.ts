import type { PostgrestSingleResponse } from '@supabase/supabase-js';
import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite, retryOnce } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { toSearchText } from '../events/feeds/eventQuery';
import { dataOrThrow } from '../kit/dataOrThrow';
import { hasRow } from '../kit/hasRow';
import { removeRow } from '../kit/removeRow';
import type { ColumnsIn, Row, Update } from '../records';

/** Public player columns. Excludes the date of birth, the creator, and the owner of a minor's card. */
const PLAYER_COLUMNS =
  'id, full_name, known_as, category, sport_type, headline, primary_position, nationality, region, photo_url, age, claimer_id, is_claimed, metrics, current_club_id, is_verified, career_goals, career_assists, career_apps, career_rating, career_events, career_awards, follower_count, created_at, updated_at';

export type Player = Pick<Row<'players'>, ColumnsIn<typeof PLAYER_COLUMNS>>;
export type TopPlayer = Database['public']['Functions']['search_top_players']['Returns'][number];

type OptionalId = string | null | undefined;
type PlayerIdResponse = PostgrestSingleResponse<string | null>;

/** Editable fields of a player card, for its owner or, while it is unclaimed, its creator. */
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
  /** Client-generated, like the ID of a new player, so that a retry doesn't create duplicates. */
  id: string;
  eventId: string;
  playerId: string;
  role: string;
  teamSide?: 'home' | 'away' | null;
  /** Name of a person who has no player card yet; creates the card. */
  newName?: string;
  category?: string | null;
  sportType?: string | null;
  /** Account of the card's owner, set if the team tags this account. The owner then counts as a performer. */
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

export const TalentEngine = {
  /** Returns a player; null if there is none with this ID, undefined if the request fails. */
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

  /**
   * Returns private fields to the card's owner and creator, else null. Fields other than name and age need
   * `can_edit`.
   */
  async getOwnWords(playerId: string) {
    const rows = await callRead('TalentEngine.getOwnWords', () =>
      backendClient.rpc('own_player', { p_player_id: playerId }),
    );
    return rows && (rows[0] ?? null);
  },

  /** Returns the ID of the card that the user has claimed, if it is visible to the viewer. */
  findPlayerOf: (userId: string): Promise<string | null> =>
    callRead(
      'TalentEngine.findPlayerOf',
      () => backendClient.rpc('player_of', { p_user_id: userId }) as PromiseLike<PlayerIdResponse>,
      { fallback: null },
    ),

  async getPlayerByUser(userId: string): Promise<Player | null> {
    const id = await TalentEngine.findPlayerOf(userId);
    return id ? ((await TalentEngine.getPlayer(id)) ?? null) : null;
  },

  /** Returns the player's clubs and season statistics, latest first; undefined if a request fails. */
  async getCareer(playerId: string) {
    const [spells, seasons] = await Promise.all([
      callRead('TalentEngine.getCareer.spells', () =>
        backendClient
          .from('player_team_spells')
          .select(`*, club:clubs(${CLUB_COLUMNS}), season:seasons(name)` as const)
          .eq('player_id', playerId)
          .order('joined_at', { ascending: false }),
      ),
      callRead('TalentEngine.getCareer.seasons', () =>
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

  /** Deletes the text of a rating and keeps its value. For the card's owner and admins. */
  removeNote: (ratingId: string) =>
    callWrite('TalentEngine.removeNote', () =>
      backendClient.rpc('remove_rating_note', { p_rating_id: ratingId }),
    ),

  async isFollowing(playerId: string, userId: OptionalId): Promise<boolean | undefined> {
    if (!userId) return false;
    return hasRow('TalentEngine.isFollowing', 'player_followers', {
      player_id: playerId,
      follower_id: userId,
    });
  },

  /** Follows or unfollows a player. Returns whether the user follows the player now. */
  async toggleFollow(playerId: string, followerId: OptionalId, isFollowing: boolean): Promise<boolean> {
    if (!followerId) return false;
    const row = { player_id: playerId, follower_id: followerId };
    const done = await callWrite('TalentEngine.toggleFollow', () =>
      isFollowing
        ? backendClient.from('player_followers').delete().match(row)
        : backendClient
            .from('player_followers')
            .upsert(row, { onConflict: 'player_id,follower_id', ignoreDuplicates: true }),
    );
    return done !== isFollowing;
  },

  /** Returns the user's general rating of a player, so that it can be edited. */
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

  /** Stores a rating for the player or for one match, replacing the user's earlier one. */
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
    return callWrite('TalentEngine.ratePlayer', () =>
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
    );
  },

  /**
   * Claims a player card for the user. Returns false if the card is already claimed or the user owns another
   * one. Throws the backend's refusal for a minor's card.
   */
  async claimPlayer(playerId: string, userId: OptionalId): Promise<boolean> {
    if (!userId) return false;
    const { isStored, reason, error } = await callStore('TalentEngine.claimPlayer', () =>
      backendClient.from('players').update({ user_id: userId }).eq('id', playerId).select('id'),
    );
    if (reason) throw error;
    return !!isStored;
  },

  /**
   * Finds players by name; undefined if the request fails. Claimed cards come first, then those with most
   * appearances, because hosts often create duplicates.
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
      /** Account of the card's owner, if the viewer may see it. */
      account: accounts.find(({ id }) => id === claimer_id) ?? null,
    }));
  },

  /** Updates a player card. Omitted fields stay unchanged. */
  updateTalent: (playerId: string, { region, photo_url, ...fields }: Partial<PlayerDetails>) =>
    callWrite('TalentEngine.updateTalent', () =>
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
    ),

  /** Returns the people tagged at an event; undefined if the request fails. */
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

  /** Returns guests under 18, who are visible to the event's team only; undefined if the request fails. */
  getYoungGuests: (eventId: string) =>
    callRead('TalentEngine.getYoungGuests', () => backendClient.rpc('young_guests', { p_event_id: eventId })),

  /**
   * Tags a guest. Creates a player card for a new person and a competitor if needed, all in one transaction.
   * Throws backend errors.
   */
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
    callWrite('TalentEngine.updateGuest', () =>
      backendClient.from('event_guests').update(fields).eq('id', guestId).select('id'),
    ),

  removeGuest: (guestId: string) => removeRow('TalentEngine.removeGuest', 'event_guests', { id: guestId }),

  /** Returns the best players by one metric; undefined if the request fails. */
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
