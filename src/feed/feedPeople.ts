import { useEffect, useEffectEvent } from 'react';
import { AppState } from 'react-native';
import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import { createKeyedStore, useKeyedValue } from '../core/store/keyedStore';
import { createSessionGuard, onSignOut } from '../core/store/userSession';
import { ReelsObservers } from '../data/kit/observers';
import { markAllRead } from '../data/people/markAllRead';
import type { Event, Profile } from '../data/records';
import { useIsEventListed } from '../eventkit/eventStore';
import type { StoryRing } from './stories/stories';

type ProfileSummary = Pick<Profile, 'id' | 'username' | 'avatar_url'>;

export interface PersonAtEvent extends ProfileSummary {
  at: string;
  event: Pick<Event, 'id' | 'title' | 'venue_name' | 'address' | 'city'> | null;
}

export interface FriendActivityItem {
  id: string;
  kind: 'rsvp' | 'vibe' | 'door' | 'event' | 'reel';
  at: string;
  actor: ProfileSummary;
  event_id: string | null;
  reel_id: string | null;
  title: string | null;
}

export interface CrewPlan {
  event: Pick<Event, 'id' | 'title' | 'event_date' | 'address' | 'city' | 'category'>;
  going: number;
  /** The first of them. */
  people: Pick<ProfileSummary, 'username' | 'avatar_url'>[];
}

export type SuggestedPerson = ProfileSummary &
  Pick<Profile, 'display_name' | 'is_verified' | 'bio' | 'career_title'> & { mutual_count: number };

/** All that the feed tells of people. Counts are whole, lists as long as the feed shows them. */
export interface FeedPeopleData {
  /** The viewer's own first, then the newest. */
  stories: StoryRing[];
  /** Mutuals. */
  online: { count: number; people: ProfileSummary[] };
  /** Whom the viewer follows and who touched down in the last six hours. */
  out: { count: number; people: PersonAtEvent[] };
  /** What those whom the viewer follows did in the last two days, the latest first. */
  activity: FriendActivityItem[];
  /** Entries of the viewer's own activity list that are yet to be read. */
  unread: number;
  /** The viewer has posted an event this month. */
  has_hosted: boolean;
  moves: CrewPlan[];
  suggestions: SuggestedPerson[];
  birthdays: (ProfileSummary & Pick<Profile, 'display_name'>)[];
}

const feedPeopleByUser = createKeyedStore<FeedPeopleData | null>(null);
onSignOut(feedPeopleByUser.clear);
/** So long the answer stands; whoever vanished meanwhile is gone when the viewer looks again. */
const CACHE_TTL_MS = 60_000;
let lastRequestAt = 0;

/** Reads it anew: when the list is asked anew, or the viewer has posted a story. */
async function readFeedPeople(userId: string) {
  const isSame = createSessionGuard();
  lastRequestAt = Date.now();
  const people = await callRead('readFeedPeople', () => backendClient.rpc('feed_people'));
  if (people && isSame()) feedPeopleByUser.set(userId, people as unknown as FeedPeopleData);
}

// Whoever was blocked is in none of it, wherever that was done.
ReelsObservers.subscribe('user_block_changed', () => {
  for (const [userId] of feedPeopleByUser.entries()) void readFeedPeople(userId);
});

/**
 * Who is around, for the strips between the cards and the side column: asked when the first card stands, again with
 * the list, and when the viewer comes back to the feed.
 */
export function useFeedPeople(
  userId: string | null,
  isCardShown: boolean,
  isAskedAnew: boolean,
): FeedPeopleData | null {
  const people = useKeyedValue(feedPeopleByUser, userId ?? '');
  const onLook = useEffectEvent(() => {
    if (userId && (!people || Date.now() - lastRequestAt > CACHE_TTL_MS)) void readFeedPeople(userId);
  });
  useEffect(() => {
    if (!isCardShown) return;
    onLook();
    const app = AppState.addEventListener('change', (state) => {
      if (state === 'active') onLook();
    });
    return () => app.remove();
  }, [userId, isCardShown]);
  useEffect(() => {
    if (userId && isAskedAnew) void readFeedPeople(userId);
  }, [userId, isAskedAnew]);
  const isListed = useIsEventListed();
  return (
    people && {
      ...people,
      activity: people.activity.filter(({ event_id }) => !event_id || isListed({ id: event_id })),
      moves: people.moves.filter(({ event }) => isListed(event)),
    }
  );
}

/** The viewer has seen all stories of a person: the logo announces them no longer. */
export function markStoriesSeen(userId: string, personId: string) {
  const people = feedPeopleByUser.get(userId);
  if (!people) return;
  const stories = people.stories.map((ring) => (ring.id === personId ? { ...ring, unseen: 0 } : ring));
  feedPeopleByUser.set(userId, { ...people, stories });
}

/** The viewer has looked at what friends did. */
export function markActivityRead(userId: string) {
  const people = feedPeopleByUser.get(userId);
  if (!people?.unread) return;
  feedPeopleByUser.set(userId, { ...people, unread: 0 });
  void markAllRead(userId);
}
