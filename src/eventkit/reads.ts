import { backendClient } from '../core/backend/backendClient';
import { callRead } from '../core/backend/requests';
import { samePerson } from '../core/store/personal';
import { answerOf, readEventStanding } from '../data/events/eventStanding';
import { FeedManager } from '../data/events/feedManager';
import { keyOf } from '../data/kit/cacheKeys';
import { QueryCache } from '../data/kit/queryCache';
import type { Event } from '../data/records';
import { eventStore } from './eventStore';

/** Reads an event anew for every screen that shows it. */
export async function readEvent(eventId: string) {
  const askedAt = Date.now();
  QueryCache.invalidate(keyOf('event', eventId));
  const row = await FeedManager.fetchSingle(eventId);
  if (row) eventStore.learn([row], askedAt);
  else if (row === null) eventStore.learn([{ id: eventId, status: 'deleted' } as Event]);
}

/** Reads how the viewer stands to one event and its host. */
export async function readOwnStanding(eventId: string, userId: string, hostId: string | null) {
  const askedAt = Date.now();
  const isSame = samePerson();
  const stored = await readEventStanding(eventId, userId);
  if (!stored || !isSame()) return;
  const { isFollowing, ...marks } = stored;
  eventStore.learnMarks(eventId, marks, askedAt);
  if (hostId) eventStore.learnFollow(hostId, isFollowing, askedAt);
}

/** More ids do not fit into an address. */
const MAX_IDS = 100;
/** Cards between the reader and those whose marks are still to come. */
const AHEAD = 20;

const readOwn = (ids: string[], userId: string) =>
  callRead('readOwnMarks', () =>
    backendClient
      .from('events')
      .select(
        'id, author_id, event_rsvps(status), event_vibes(user_id), saved_events(user_id), event_reactions(reaction_key), profiles(follows!follows_following_id_fkey(id))',
      )
      .in('id', ids)
      .eq('profiles.follows.follower_id', userId)
      .eq('event_rsvps.user_id', userId)
      .eq('event_vibes.user_id', userId)
      .eq('saved_events.user_id', userId)
      .eq('event_reactions.user_id', userId)
      .order('created_at', { referencedTable: 'event_reactions' }),
  );

/** Reads what the viewer did with these events, whose hosts they follow, and how many they know are going. */
async function readOwnMarks(ids: string[], userId: string) {
  const askedAt = Date.now();
  const isSame = samePerson();
  const [crew, own] = await Promise.all([
    callRead('readOwnMarks.crew', () => backendClient.rpc('crew_going_counts', { p_event_ids: ids })),
    readOwn(ids, userId),
  ]);
  if (!isSame()) return;
  for (const { event_id, going } of crew ?? [])
    eventStore.learnMarks(event_id, { crewCount: going }, askedAt);
  for (const row of own ?? []) {
    eventStore.learnFollow(row.author_id, !!row.profiles?.follows.length, askedAt);
    const marks = {
      answer: answerOf(row.event_rsvps),
      isVibed: row.event_vibes.length > 0,
      isSaved: row.saved_events.length > 0,
      userReaction: row.event_reactions.at(-1)?.reaction_key ?? null,
    };
    eventStore.learnMarks(row.id, marks, askedAt);
  }
}

/** Reads all that the viewer did with one event. */
export const readOwnDeeds = (eventId: string, userId: string) =>
  Promise.all([readOwnStanding(eventId, userId, null), readOwnMarks([eventId], userId)]);

/** Reads the marks of a list as the reader comes to them. */
export function createMarksReader() {
  const asked = new Set<string>();
  let isSame = samePerson();
  return {
    /** Those around this place; `again` reads known ones anew. */
    read(events: { id: string }[], from: number, userId: string | null, again = false) {
      if (!userId) return;
      if (again || !isSame()) asked.clear();
      isSame = samePerson();
      const isKnown = (at: number) => !events[at] || asked.has(events[at].id);
      if (isKnown(from) && isKnown(from + AHEAD)) return;
      const ids = events.slice(from, from + MAX_IDS).flatMap(({ id }) => (asked.has(id) ? [] : [id]));
      for (const id of ids) asked.add(id);
      void readOwnMarks(ids, userId);
    },
  };
}
