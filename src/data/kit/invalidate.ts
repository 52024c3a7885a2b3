import { queryKey, queryKeyPrefix } from './cacheKeys';
import { QueryCache } from './queryCache';

interface EventArgs {
  /** Without an ID, all events are invalidated. */
  eventId?: string | null;
}
interface UserArgs {
  userId: string;
}

const eventCountKeys = ({ eventId }: EventArgs) => [
  eventId ? queryKey('event', eventId) : queryKeyPrefix('event'),
  queryKeyPrefix('feed'),
  queryKeyPrefix('happening_now'),
];
const person = ({ userId }: UserArgs) => [queryKey('profile', userId), queryKey('profile_stats', userId)];

const touchDownKeys = ({ userId }: UserArgs) => [
  queryKey('own_list', userId, 'passport'),
  queryKeyPrefix('touch_downs', userId),
];

/** Cache keys that each write invalidates, whether it was made here or received live. */
const INVALIDATES = {
  /** An event was posted, edited or removed. */
  event: (args: EventArgs) => [
    ...eventCountKeys(args),
    args.eventId ? queryKey('event_head', args.eventId) : queryKeyPrefix('event_head'),
    queryKeyPrefix('following_feed'),
    queryKey('this_week'),
    queryKeyPrefix('cal'),
    queryKeyPrefix('upcoming'),
    queryKey('category_counts'),
    queryKeyPrefix('trending'),
    queryKeyPrefix('rising'),
    queryKey('hot_event_ids'),
    queryKeyPrefix('nearby_events'),
  ],
  /** The signed-in user posted, cancelled or deleted an event. */
  ownEvents: () => [queryKeyPrefix('profile_stats'), queryKeyPrefix('own_list')],
  /** The event's counts or other columns changed. */
  eventRow: eventCountKeys,
  vibe: eventCountKeys,
  rsvp: (args: { eventId: string }) => [
    queryKey('rsvps', args.eventId),
    queryKey('places', args.eventId),
    ...eventCountKeys(args),
  ],
  waitlist: ({ eventId }: { eventId: string }) => [queryKey('places', eventId)],
  touchDown: (args: { eventId: string } & UserArgs) => [
    queryKey('attendees', args.eventId),
    ...touchDownKeys(args),
    ...person(args),
    ...eventCountKeys(args),
  ],
  /** Touch Downs were removed. */
  nights: touchDownKeys,
  attendees: ({ eventId }: { eventId: string }) => [queryKey('attendees', eventId)],
  eventRoles: ({ eventId }: { eventId: string }) => [queryKeyPrefix('event_role', eventId)],

  saved: ({ userId }: UserArgs) => [queryKey('saved', userId), queryKey('own_list', userId, 'saved')],
  vibed: ({ userId }: UserArgs) => [queryKey('own_list', userId, 'vibed')],
  followedEvents: ({ userId }: UserArgs) => [queryKey('own_list', userId, 'followed')],
  reminder: ({ userId }: UserArgs) => [queryKey('reminders', userId)],
  route: ({ userId }: UserArgs) => [queryKey('routes', userId)],
  routeStep: ({ routeId }: { routeId: string }) => [queryKey('journey', routeId), queryKeyPrefix('routes')],

  follow: ({ followerId, followingId }: { followerId: string; followingId: string }) => [
    queryKey('follows', followerId),
    queryKeyPrefix('following_feed', followerId),
    queryKeyPrefix('feed', 'following'),
    ...person({ userId: followerId }),
    ...person({ userId: followingId }),
  ],
  /** Empties the whole cache, because people appear in lists, counts and feeds of all kinds. */
  block: () => [''],
  /** The user created a club. */
  club: ({ userId }: UserArgs) => [queryKey('clubs', userId)],
  /** A club invitation was sent or answered. */
  clubInvitation: ({ userId }: UserArgs) => [queryKey('club_invitations', userId), queryKey('clubs', userId)],
  mute: ({ userId }: UserArgs) => [queryKey('mutes', userId)],
  /** A crew was created, joined, left or deleted, or an invitation was sent. */
  crew: () => [queryKeyPrefix('crews')],
  profile: person,
  presence: ({ userId }: UserArgs) => [queryKey('profile', userId)],
  /** Points, coins, badges or streaks changed. */
  progress: ({ userId }: UserArgs) => [queryKey('profile_stats', userId)],
  /** Coins or diamonds changed. */
  balances: ({ userId }: UserArgs) => [queryKey('balances', userId)],

  reel: () => [queryKeyPrefix('reels'), queryKeyPrefix('own_list')],
  /** A booking or review changed, or the provider's offer. */
  booking: ({ providerId }: { providerId?: string | null }) => [
    providerId ? queryKey('provider_stats', providerId) : queryKeyPrefix('provider_stats'),
    providerId ? queryKey('bookings', providerId) : queryKeyPrefix('bookings'),
    queryKey('market'),
  ],
};

type Invalidations = typeof INVALIDATES;

type InvalidationListener = (write: keyof Invalidations, about: unknown[]) => void;
const listeners = new Set<InvalidationListener>();
export const watchInvalidations = (listener: InvalidationListener) => void listeners.add(listener);

/** Invalidates the cached reads that a write affects. Call it after the write. */
export function invalidate<W extends keyof Invalidations>(write: W, ...args: Parameters<Invalidations[W]>) {
  const keys = (INVALIDATES[write] as (...about: unknown[]) => string[])(...args);
  for (const key of keys) QueryCache.invalidate(key);
  for (const listener of listeners) listener(write, args);
}
