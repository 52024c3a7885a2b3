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
  event: Pick<Event, 'id' | 'title' | 'event_date' | 'address' | 'city' | 'category' | 'categories'>;
  going: number;
  /** The first few people who are going. */
  people: Pick<ProfileSummary, 'username' | 'avatar_url'>[];
}

export type FeedPerson = ProfileSummary &
  Pick<Profile, 'display_name' | 'is_verified' | 'bio' | 'career_title'> & { mutual_count: number };

/** The feed's data about other people. Counts are complete, lists are limited to what the feed shows. */
export interface FeedPeopleData {
  /** The viewer's own stories first, then the latest. */
  stories: StoryRing[];
  /** Mutual followers who are online. */
  online: { count: number; people: ProfileSummary[] };
  /** Followed people who touched down in the last six hours. */
  out: { count: number; people: PersonAtEvent[] };
  /** Actions of followed people in the last two days, the latest first. */
  activity: FriendActivityItem[];
  /** Number of unread entries in the viewer's activity list. */
  unread: number;
  /** True if the viewer has posted an event this month. */
  has_hosted: boolean;
  moves: CrewPlan[];
  suggestions: FeedPerson[];
  birthdays: (ProfileSummary & Pick<Profile, 'display_name'>)[];
}

const feedPeopleByUser = createKeyedStore<FeedPeopleData | null>(null);
onSignOut(feedPeopleByUser.clear);
/** Short lifetime, so that people who switch to ghost mode disappear soon. */
const CACHE_TTL_MS = 60_000;
let lastRequestAt = 0;

async function readFeedPeople(userId: string) {
  const isSameSession = createSessionGuard();
  lastRequestAt = Date.now();
  const people = await callRead('readFeedPeople', () => backendClient.rpc('feed_people'));
  if (people && isSameSession()) feedPeopleByUser.set(userId, people as unknown as FeedPeopleData);
}

// Refetch after a block on any screen, as blocked people must disappear.
ReelsObservers.subscribe('user_block_changed', () => {
  for (const [userId] of feedPeopleByUser.entries()) void readFeedPeople(userId);
});

/**
 * Returns the data for the strips and the side column. Reads it when the first card is visible, after a
 * refresh and when the user returns to the feed.
 */
export function useFeedPeople(
  userId: string | null,
  isCardShown: boolean,
  isRefreshRequested: boolean,
): FeedPeopleData | null {
  const people = useKeyedValue(feedPeopleByUser, userId ?? '');
  const onVisible = useEffectEvent(() => {
    if (userId && (!people || Date.now() - lastRequestAt > CACHE_TTL_MS)) void readFeedPeople(userId);
  });
  useEffect(() => {
    if (!isCardShown) return;
    onVisible();
    const app = AppState.addEventListener('change', (state) => {
      if (state === 'active') onVisible();
    });
    return () => app.remove();
  }, [userId, isCardShown]);
  useEffect(() => {
    if (userId && isRefreshRequested) void readFeedPeople(userId);
  }, [userId, isRefreshRequested]);
  const isListed = useIsEventListed();
  return (
    people && {
      ...people,
      activity: people.activity.filter(({ event_id }) => !event_id || isListed({ id: event_id })),
      moves: people.moves.filter(({ event }) => isListed(event)),
    }
  );
}

/** Marks all stories of a person as seen, which also updates the indicator on the logo. */
export function markStoriesSeen(userId: string, personId: string) {
  const people = feedPeopleByUser.get(userId);
  if (!people) return;
  const stories = people.stories.map((ring) => (ring.id === personId ? { ...ring, unseen: 0 } : ring));
  feedPeopleByUser.set(userId, { ...people, stories });
}

/** Marks the friends' activity as read. */
export function markActivityRead(userId: string) {
  const people = feedPeopleByUser.get(userId);
  if (!people?.unread) return;
  feedPeopleByUser.set(userId, { ...people, unread: 0 });
  void markAllRead(userId);
}
