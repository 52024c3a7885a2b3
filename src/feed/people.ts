import { useEffect, useEffectEvent } from 'react';
import { AppState } from 'react-native';
import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import { createKeyed, useKeyed } from '../core/store/keyed';
import { forgetWithPerson, samePerson } from '../core/store/personal';
import { ReelsObservers } from '../data/kit/observers';
import { markAllRead } from '../data/people/activityRead';
import type { Event, Profile } from '../data/records';
import { useStanding } from '../eventkit/eventStore';
import type { StoryRing } from './stories/stories';

type Face = Pick<Profile, 'id' | 'username' | 'avatar_url'>;

export interface PersonOut extends Face {
  at: string;
  event: Pick<Event, 'id' | 'title' | 'venue_name' | 'address' | 'city'> | null;
}

export interface FriendDeed {
  id: string;
  kind: 'rsvp' | 'vibe' | 'door' | 'event' | 'reel';
  at: string;
  actor: Face;
  event_id: string | null;
  reel_id: string | null;
  title: string | null;
}

export interface CrewMove {
  event: Pick<Event, 'id' | 'title' | 'event_date' | 'address' | 'city' | 'category'>;
  going: number;
  /** The first of them. */
  people: Pick<Face, 'username' | 'avatar_url'>[];
}

export type SuggestedPerson = Face &
  Pick<Profile, 'display_name' | 'is_verified' | 'bio' | 'career_title'> & { mutual_count: number };

/** All that the feed tells of people. Counts are whole, lists as long as the feed shows them. */
export interface FeedPeople {
  /** The viewer's own first, then the newest. */
  stories: StoryRing[];
  /** Mutuals. */
  online: { count: number; people: Face[] };
  /** Whom the viewer follows and who touched down in the last six hours. */
  out: { count: number; people: PersonOut[] };
  /** What those whom the viewer follows did in the last two days, the latest first. */
  activity: FriendDeed[];
  /** Entries of the viewer's own activity list that are yet to be read. */
  unread: number;
  /** The viewer has posted an event this month. */
  has_hosted: boolean;
  moves: CrewMove[];
  suggestions: SuggestedPerson[];
  birthdays: (Face & Pick<Profile, 'display_name'>)[];
}

const answers = createKeyed<FeedPeople | null>(null);
forgetWithPerson(answers.clear);
/** So long the answer stands; whoever vanished meanwhile is gone when the viewer looks again. */
const FRESH_MS = 60_000;
let askedAt = 0;

/** Reads it anew: when the list is asked anew, or the viewer has posted a story. */
async function readFeedPeople(userId: string) {
  const isSame = samePerson();
  askedAt = Date.now();
  const people = await callRead('readFeedPeople', () => backendClient.rpc('feed_people'));
  if (people && isSame()) answers.set(userId, people as unknown as FeedPeople);
}

// Whoever was blocked is in none of it, wherever that was done.
ReelsObservers.subscribe('user_block_changed', () => {
  for (const [userId] of answers.entries()) void readFeedPeople(userId);
});

/**
 * Who is around, for the strips between the cards and the side column: asked when the first card stands, again with
 * the list, and when the viewer comes back to the feed.
 */
export function useFeedPeople(
  userId: string | null,
  isCardShown: boolean,
  isAskedAnew: boolean,
): FeedPeople | null {
  const people = useKeyed(answers, userId ?? '');
  const onLook = useEffectEvent(() => {
    if (userId && (!people || Date.now() - askedAt > FRESH_MS)) void readFeedPeople(userId);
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
  const stands = useStanding();
  return (
    people && {
      ...people,
      activity: people.activity.filter(({ event_id }) => !event_id || stands({ id: event_id })),
      moves: people.moves.filter(({ event }) => stands(event)),
    }
  );
}

/** The viewer has seen all stories of a person: the logo announces them no longer. */
export function markStoriesSeen(userId: string, personId: string) {
  const people = answers.get(userId);
  if (!people) return;
  const stories = people.stories.map((ring) => (ring.id === personId ? { ...ring, unseen: 0 } : ring));
  answers.set(userId, { ...people, stories });
}

/** The viewer has looked at what friends did. */
export function markActivityRead(userId: string) {
  const people = answers.get(userId);
  if (!people?.unread) return;
  answers.set(userId, { ...people, unread: 0 });
  void markAllRead(userId);
}
