import { allOf, keyOf } from './cacheKeys';
import { QueryCache } from './queryCache';

interface OfEvent {
  /** Without it, any event may have changed. */
  eventId?: string | null;
}
interface OfPerson {
  userId: string;
}

const counted = ({ eventId }: OfEvent) => [
  eventId ? keyOf('event', eventId) : allOf('event'),
  allOf('feed'),
  keyOf('happening_now'),
];
const person = ({ userId }: OfPerson) => [keyOf('profile', userId), keyOf('profile_stats', userId)];

const nights = ({ userId }: OfPerson) => [
  keyOf('own_list', userId, 'passport'),
  allOf('touch_downs', userId),
];

/** Which cached reads a write makes out of date, whether it was made here or heard of live. */
const OUTDATED_BY = {
  /** Posted, edited or removed. */
  event: (about: OfEvent) => [
    ...counted(about),
    about.eventId ? keyOf('event_head', about.eventId) : allOf('event_head'),
    allOf('following_feed'),
    keyOf('this_week'),
    allOf('cal'),
    allOf('upcoming'),
    keyOf('category_counts'),
    allOf('trending'),
    allOf('rising'),
    keyOf('hot_event_ids'),
    allOf('nearby_events'),
  ],
  /** The signed-in person posted one, called it off or deleted it. */
  ownEvents: () => [allOf('profile_stats'), allOf('own_list')],
  /** Its numbers, or anything else that its row tells. */
  eventRow: counted,
  vibe: counted,
  rsvp: (about: { eventId: string }) => [
    keyOf('rsvps', about.eventId),
    keyOf('places', about.eventId),
    ...counted(about),
  ],
  waitlist: ({ eventId }: { eventId: string }) => [keyOf('places', eventId)],
  touchDown: (about: { eventId: string } & OfPerson) => [
    keyOf('attendees', about.eventId),
    ...nights(about),
    ...person(about),
    ...counted(about),
  ],
  /** Touch Downs were taken back. */
  nights,
  attendees: ({ eventId }: { eventId: string }) => [keyOf('attendees', eventId)],
  eventRoles: ({ eventId }: { eventId: string }) => [allOf('event_role', eventId)],

  saved: ({ userId }: OfPerson) => [keyOf('saved', userId), keyOf('own_list', userId, 'saved')],
  vibed: ({ userId }: OfPerson) => [keyOf('own_list', userId, 'vibed')],
  followedEvents: ({ userId }: OfPerson) => [keyOf('own_list', userId, 'followed')],
  reminder: ({ userId }: OfPerson) => [keyOf('reminders', userId)],
  route: ({ userId }: OfPerson) => [keyOf('routes', userId)],
  routeStep: ({ routeId }: { routeId: string }) => [keyOf('journey', routeId), allOf('routes')],

  follow: ({ followerId, followingId }: { followerId: string; followingId: string }) => [
    keyOf('follows', followerId),
    allOf('following_feed', followerId),
    allOf('feed', 'following'),
    ...person({ userId: followerId }),
    ...person({ userId: followingId }),
  ],
  /** Lists, counts and feeds of all kinds hold people. */
  block: () => [''],
  /** The person founded one. */
  club: ({ userId }: OfPerson) => [keyOf('clubs', userId)],
  /** Somebody was asked into a club, or answered. */
  clubInvitation: ({ userId }: OfPerson) => [keyOf('club_invitations', userId), keyOf('clubs', userId)],
  mute: ({ userId }: OfPerson) => [keyOf('mutes', userId)],
  /** Made, joined, left or deleted, or somebody was asked to join one. */
  crew: () => [allOf('crews')],
  profile: person,
  presence: ({ userId }: OfPerson) => [keyOf('profile', userId)],
  /** Points, coins, badges and streaks. */
  progress: ({ userId }: OfPerson) => [keyOf('profile_stats', userId)],
  /** Coins or diamonds moved. */
  balances: ({ userId }: OfPerson) => [keyOf('balances', userId)],

  reel: () => [allOf('reels'), allOf('own_list')],
  /** Made, released, disputed or reviewed; or the provider changed what they offer. */
  booking: ({ providerId }: { providerId?: string | null }) => [
    providerId ? keyOf('provider_stats', providerId) : allOf('provider_stats'),
    providerId ? keyOf('bookings', providerId) : allOf('bookings'),
    keyOf('market'),
  ],
};

type Writes = typeof OUTDATED_BY;

type Listener = (write: keyof Writes, about: unknown[]) => void;
const listeners = new Set<Listener>();
export const watchOutdated = (listener: Listener) => void listeners.add(listener);

/** To be called after a write: what was read before it is read anew. */
export function outdated<W extends keyof Writes>(write: W, ...about: Parameters<Writes[W]>) {
  const keys = (OUTDATED_BY[write] as (...about: unknown[]) => string[])(...about);
  for (const key of keys) QueryCache.invalidate(key);
  for (const listener of listeners) listener(write, about);
}
