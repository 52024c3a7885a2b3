import { backendClient } from '../../core/backend/backendClient';
import { contains } from '../../core/backend/filters';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { searchText } from '../events/eventQuery';
import { hasRow } from '../kit/hasRow';
import type { ColumnsIn, Insert, Row, Update } from '../records';

/** What everybody may read of an identity: all but the date of birth. */
export const PLAYER_COLUMNS =
  'id, full_name, known_as, category, sport_type, headline, primary_position, nationality, region, photo_url, age, user_id, created_by, metrics, current_club_id, is_verified, career_goals, career_assists, career_apps, career_rating, career_events, career_awards, follower_count, created_at, updated_at';

export type Player = Pick<Row<'players'>, ColumnsIn<typeof PLAYER_COLUMNS>>;
export type TopPlayer = Database['public']['Functions']['search_top_players']['Returns'][number];

type Id = string | null | undefined;
type NewPlayer = Partial<
  Pick<
    Insert<'players'>,
    | 'full_name'
    | 'known_as'
    | 'category'
    | 'sport_type'
    | 'headline'
    | 'primary_position'
    | 'nationality'
    | 'region'
    | 'photo_url'
    | 'user_id'
    | 'metrics'
  >
>;

/** Somebody found, who has an id, or a new name. */
type NewGuest = NewPlayer & { id?: string };

interface Guest {
  eventId: string;
  guest: NewGuest;
  role?: string;
  teamSide?: 'home' | 'away' | null;
  clubId?: string | null;
  category?: string | null;
  addedBy: string;
}

interface TopSearch {
  category?: string | null;
  sport?: string | null;
  metric?: string;
  region?: string | null;
  position?: string | null;
  minAge?: number | null;
  maxAge?: number | null;
  limit?: number;
}

const GUEST_PLAYER =
  'id, full_name, known_as, photo_url, primary_position, career_goals, career_rating, is_verified';
const CLUB = 'name, short_name, logo_url';
const TWICE = { attemptsPerTier: 2 };

export const TalentEngine = {
  getPlayer: (playerId: string) =>
    callRead(
      'TalentEngine.getPlayer',
      () =>
        backendClient
          .from('players')
          .select(
            `${PLAYER_COLUMNS}, current_club:clubs(id, name, short_name, logo_url, city, country)` as const,
          )
          .eq('id', playerId)
          .maybeSingle(),
      null,
    ),

  /** The identity that the user has claimed. */
  getPlayerByUser: (userId: string): Promise<Player | null> =>
    callRead(
      'TalentEngine.getPlayerByUser',
      () => backendClient.from('players').select(PLAYER_COLUMNS).eq('user_id', userId).maybeSingle(),
      null,
    ),

  /** Times at clubs and figures of seasons, the latest first. */
  async getCareer(playerId: string) {
    const [spells, seasons] = await Promise.all([
      callRead(
        'TalentEngine.getSpells',
        () =>
          backendClient
            .from('player_team_spells')
            .select(`*, club:clubs(${CLUB}), season:seasons(name)` as const)
            .eq('player_id', playerId)
            .order('joined_at', { ascending: false }),
        [],
      ),
      callRead(
        'TalentEngine.getSeasons',
        () =>
          backendClient
            .from('player_season_stats')
            .select(
              `*, season:seasons(name), competition:competitions(name, sport_type), club:clubs(${CLUB})` as const,
            )
            .eq('player_id', playerId)
            .order('updated_at', { ascending: false }),
        [],
      ),
    ]);
    return { spells, seasons };
  },

  getRecentRatings: (playerId: string, limit = 10) =>
    callRead(
      'TalentEngine.getRecentRatings',
      () => backendClient.rpc('player_ratings', { p_player_id: playerId, p_limit: limit }),
      [],
    ),

  async isFollowing(playerId: string, userId: Id): Promise<boolean | undefined> {
    if (!userId) return false;
    return hasRow('TalentEngine.isFollowing', 'player_followers', {
      player_id: playerId,
      follower_id: userId,
    });
  },

  /** Answers whether the user follows from now on. */
  async toggleFollow(playerId: string, followerId: Id, isFollowing: boolean): Promise<boolean> {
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
      TWICE,
    );
    return done !== isFollowing;
  },

  /** One rating a person, for the identity as a whole or for one match; the latest counts. */
  async ratePlayer(rated: {
    playerId: string;
    matchId?: string | null;
    eventId?: string | null;
    raterId: Id;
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
      TWICE,
    );
  },

  /** False when somebody else was faster. */
  async claimPlayer(playerId: string, userId: Id): Promise<boolean> {
    if (!userId) return false;
    return callWrite(
      'TalentEngine.claimPlayer',
      [
        () =>
          backendClient
            .from('players')
            .update({ user_id: userId })
            .eq('id', playerId)
            .or(`user_id.is.null,user_id.eq.${userId}`)
            .select('id'),
      ],
      TWICE,
    );
  },

  async searchPlayers(typed: string, limit = 12) {
    const text = searchText(typed);
    if (!text) return [];
    return callRead(
      'TalentEngine.searchPlayers',
      () =>
        backendClient
          .from('players')
          .select(
            'id, full_name, known_as, photo_url, primary_position, sport_type, current_club_id, is_verified, user_id',
          )
          .ilike('full_name', contains(text))
          .limit(limit),
      [],
    );
  },

  async createPlayer({ createdBy, ...fields }: NewPlayer & { createdBy: string }): Promise<Player | null> {
    const full_name = fields.full_name?.trim();
    if (!full_name) return null;
    return callStore('TalentEngine.createPlayer', () =>
      backendClient
        .from('players')
        .insert({ ...fields, full_name, created_by: createdBy })
        .select(PLAYER_COLUMNS)
        .single(),
    );
  },

  updateTalent: (playerId: string, fields: Update<'players'> = {}) =>
    callWrite(
      'TalentEngine.updateTalent',
      [
        () =>
          backendClient
            .from('players')
            .update({ ...fields, updated_at: new Date().toISOString() })
            .eq('id', playerId)
            .select('id'),
      ],
      TWICE,
    ),

  /** Undefined when they could not be read. */
  getEventGuests: (eventId: string) =>
    callRead('TalentEngine.getEventGuests', () =>
      backendClient
        .from('event_guests')
        .select(`*, player:players(${GUEST_PLAYER}), profile:profiles(username, avatar_url)` as const)
        .eq('event_id', eventId)
        .order('created_at'),
    ),

  /** Puts somebody on the guest list; a new name gets an identity of its own. */
  async addGuest({ eventId, guest, role = 'player', teamSide, clubId, category, addedBy }: Guest) {
    const { id, ...fields } = guest;
    const known = id ?? (await createFor(fields, category, addedBy));
    const user_id = guest.user_id ?? null;
    const added = await callStore('TalentEngine.addGuest', () =>
      backendClient
        .from('event_guests')
        .insert({
          event_id: eventId,
          player_id: known,
          user_id,
          guest_name: guest.full_name || guest.known_as || null,
          role,
          team_side: teamSide ?? null,
          club_id: clubId ?? null,
          added_by: addedBy,
        })
        .select(
          `*, player:players(${GUEST_PLAYER}, category), profile:profiles(username, avatar_url)` as const,
        )
        .single(),
    );
    if (added && known && role === 'player') {
      const name = guest.full_name || guest.known_as || 'Player';
      // The same person may compete there already.
      await backendClient
        .from('sport_athletes')
        .insert({ event_id: eventId, player_id: known, name, user_id });
      await callWrite('TalentEngine.recompute', () =>
        backendClient.rpc('recompute_player_career', { p_player_id: known }),
      );
    }
    return added;
  },

  updateGuest: (guestId: string, fields: Update<'event_guests'> = {}) =>
    callWrite(
      'TalentEngine.updateGuest',
      [() => backendClient.from('event_guests').update(fields).eq('id', guestId).select('id')],
      TWICE,
    ),

  removeGuest: (guestId: string) =>
    callWrite('TalentEngine.removeGuest', () =>
      backendClient.from('event_guests').delete().eq('id', guestId).select('id'),
    ),

  searchTopPlayers: (search: TopSearch): Promise<TopPlayer[]> =>
    callRead(
      'TalentEngine.searchTopPlayers',
      () =>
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
      [],
    ),
};

async function createFor(fields: NewPlayer, category: Id, createdBy: string) {
  const player = await TalentEngine.createPlayer({
    ...fields,
    // People claim their identity themselves.
    user_id: fields.user_id === createdBy ? createdBy : null,
    category: fields.category ?? category,
    createdBy,
  });
  return player?.id ?? null;
}
