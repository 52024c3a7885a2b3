type UserId = string;
type EventId = string;

type OwnListName =
  'posted' | 'saved' | 'vibed' | 'coHosted' | 'followed' | 'activity' | 'passport' | 'gallery';

/** Families of cached reads and the arguments of their keys. */
interface QueryKeyArgs {
  event: [EventId];
  event_head: [EventId];
  event_role: [EventId, UserId];
  event_stats: [EventId];
  attendees: [EventId];
  rsvps: [EventId];
  places: [EventId];
  updates: [EventId];

  feed: [mode: string, ...request: (string | number)[]];
  following_feed: [UserId, page: number];
  happening_now: [near: string];
  this_week: [];
  cal: [month: string];
  upcoming: [limit: number, withoutDay: string];
  category_counts: [];
  trending: [limit: number];
  rising: [limit: number];
  trending_venues: [];
  hot_event_ids: [];
  nearby_events: [lat: number, lon: number, radiusKm: number];
  nearby_ravazu: [UserId, radiusKm: number, looks: string];
  photo_wall: [];
  trending_tags: [];

  user_vibes: [UserId, EventId];
  saved: [UserId];
  reminders: [UserId];
  routes: [UserId];
  journey: [routeId: string];

  /** Lists of the user's own profile page. */
  own_list: [UserId, list: OwnListName];
  profile: [UserId];
  profile_stats: [UserId];
  provider_stats: [UserId];
  bookings: [UserId];
  /** Offers and gigs in the marketplace. */
  market: [];
  global_stats: [];
  balances: [UserId];
  /** The revision changes whenever the user's own page is opened again. */
  host_week: [UserId, turn: number];
  touch_downs: [UserId, turn: number];
  app_updates: [];
  follows: [UserId];
  blocks: [UserId];
  mutes: [UserId];
  crews: [UserId];
  clubs: [UserId];
  club_invitations: [UserId];

  reels: [viewer: UserId, tab: string, hashtag: string];
}

/** Returns the key of a cached read. */
export const queryKey = <F extends keyof QueryKeyArgs>(family: F, ...args: QueryKeyArgs[F]) =>
  [family, ...args].join(':');

/** Returns the common prefix of a family's keys, optionally narrowed by the first arguments. */
export const queryKeyPrefix = <F extends keyof QueryKeyArgs>(family: F, ...args: Partial<QueryKeyArgs[F]>) =>
  [family, ...args, ''].join(':');
