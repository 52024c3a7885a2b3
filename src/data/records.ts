import type { Database } from '../core/backend/schema';

type Tables = Database['public']['Tables'];
export type Row<T extends keyof Tables> = Tables[T]['Row'];
export type Insert<T extends keyof Tables> = Tables[T]['Insert'];
export type Update<T extends keyof Tables> = Tables[T]['Update'];
/** Return type of a database function. */
export type RpcResult<Name extends keyof Database['public']['Functions']> =
  Database['public']['Functions'][Name]['Returns'];

/** Union of the column names in a list such as "id, username". */
export type ColumnsIn<List extends string> = List extends `${infer Column}, ${infer Rest}`
  ? Column | ColumnsIn<Rest>
  : List;

/**
 * Profile columns that everyone may read. The others are available through `my_profile()`, only for the
 * user's own row.
 */
export const PROFILE_COLUMNS =
  'id, username, display_name, avatar_url, cover_url, bio, location, city, interests, career_title, career_description, looks_description, gender, hair_style, body_type, skin_tone, outfit_vibe, age_range, profile_gallery, writing_style, is_verified, is_online, last_seen, is_beacon_active, beacon_expires_at, vibe_score, social_integrity_score, followers_count, created_at';

export type Profile = Pick<Row<'profiles'>, ColumnsIn<typeof PROFILE_COLUMNS>>;

/** The signed-in user's own row, including private columns. */
export type OwnProfile = Row<'profiles'>;

/** Author columns for cards and the event page. Signed-out users can't read other columns of `profiles`. */
export const AUTHOR_COLUMNS = 'id, username, display_name, avatar_url, is_verified, vibe_score';
export const FEATURED_AUTHOR_COLUMNS = 'id, username, avatar_url, is_verified, vibe_score';

export type EventAuthor = Pick<Profile, 'username' | 'avatar_url'> & Partial<Profile>;

/** Selects an event with everything that cards and the event page need. */
export const EVENT_WITH_AUTHOR = `*, profiles(${AUTHOR_COLUMNS})` as const;

export interface MediaFile {
  url: string;
  type: 'image' | 'video';
}

/** Prices in rand as entered, by name: "general", "vip", "vvip", "other" and extra tiers. */
export type TicketPrices = Record<string, string | number>;

export interface RsvpTier {
  id: string;
  name: string;
  description?: string | null;
  /** In rand; 0 is free. */
  price?: number | string | null;
  /** 0 is unlimited. */
  capacity?: number | string | null;
  color?: string | null;
  /** True for deleted tiers with guests: they keep their seats, but no new ones are given. */
  sold_out?: boolean;
}

export interface ScheduleSlot {
  /** Free text such as "22:00". */
  time?: string | null;
  title?: string | null;
  performer?: string | null;
  notes?: string | null;
  /** Starts at 1. */
  day?: number | null;
}

/** Target audience of an event. One matching criterion is enough unless `match_mode` is "all". */
export interface EventAudience {
  age_min?: number;
  age_max?: number;
  genders?: string[];
  community_tags?: string[];
  languages?: string[];
  clans?: string[];
  surnames?: string[];
  careers?: string[];
  villages?: string[];
  cities?: string[];
  radius_km?: number;
  match_mode?: 'all' | 'any';
}

interface ReadableColumns {
  media: MediaFile[] | null;
  media_urls: string[] | null;
  price: string | TicketPrices | null;
  rsvp_tiers: RsvpTier[] | null;
  schedule: ScheduleSlot[] | null;
  tags: string[] | null;
  audience: EventAudience | null;
}

/** An event normalized by `normalizeEvent`. */
export type Event = Omit<Row<'events'>, keyof ReadableColumns> &
  ReadableColumns & {
    profiles?: EventAuthor | null;
    /** For suspended events: whether the viewer is going. Otherwise only the time and place are readable. */
    has_ticket?: boolean;
    /** True if the host has five earlier events on the same day, so that this one ranks lower. */
    stands_behind?: boolean;
    /** Far away, but listed with nearby events because the viewer or friends go. */
    _isOfFriends?: boolean;
  };

export type RSVP = Row<'event_rsvps'>;
export type RsvpStatus = 'going' | 'maybe' | 'not_going' | 'cancelled';
export type LiveCheckIn = Row<'live_checkins'>;
export type DoorCheckIn = Row<'event_checkins'>;
export type Follow = Row<'follows'>;
export type EventVibe = Row<'event_vibes'>;
export type SavedEvent = Row<'saved_events'>;
export type UserBlock = Row<'user_blocks'>;
export type Notification = Row<'notifications'>;
export type DirectMessage = Omit<Row<'messages'>, 'withheld'>;
