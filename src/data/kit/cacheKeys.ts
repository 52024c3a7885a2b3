type UserId = string;
type EventId = string;

type OwnListName =
  'posted' | 'saved' | 'vibed' | 'coHosted' | 'followed' | 'activity' | 'passport' | 'gallery';

/** Every family of cached reads, and what its entries are told apart by. */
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
  happening_now: [];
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

  /** The lists of the own page. */
  own_list: [UserId, list: OwnListName];
  profile: [UserId];
  profile_stats: [UserId];
  provider_stats: [UserId];
  bookings: [UserId];
  /** What the marketplace lists. */
  market: [];
  global_stats: [];
  balances: [UserId];
  /** Read anew at each turn of the own page. */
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

/** The name of one cached read. */
export const queryKey = <F extends keyof QueryKeyArgs>(family: F, ...about: QueryKeyArgs[F]) =>
  [family, ...about].join(':');

/** What the names of all reads of a family begin with, or of those about the same thing. */
export const queryKeyPrefix = <F extends keyof QueryKeyArgs>(family: F, ...about: Partial<QueryKeyArgs[F]>) =>
  [family, ...about, ''].join(':');
