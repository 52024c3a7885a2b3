import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { readTwice } from '../core/backend/requests';
import { samePerson } from '../core/store/personal';
import { waitingCheckins } from '../data/events/door/checkinQueue';
import { askPlans } from '../data/events/door/ownTickets';
import { readStandings } from '../data/events/eventStanding';
import { FeedManager } from '../data/events/feeds/feedManager';
import { normalizeEvents } from '../data/events/normalizeEvent';
import { keyOf } from '../data/kit/cacheKeys';
import { QueryCache, whenAsked } from '../data/kit/queryCache';
import { EVENT_WITH_AUTHOR, type Event } from '../data/records';
import { whenBack } from '../device/network/connection';
import { eventStore } from './eventStore';

/** Reads an event anew for every screen that shows it. */
export async function readEvent(eventId: string) {
  const askedAt = Date.now();
  QueryCache.invalidate(keyOf('event', eventId));
  const row = await FeedManager.fetchSingle(eventId);
  if (row) eventStore.learn([row], askedAt);
  else if (row === null) eventStore.learn([{ id: eventId, status: 'deleted' } as Event]);
  return row !== undefined;
}

/** More ids do not fit into an address. */
const MAX_READ = 100;

/** The same for several, in one request. */
export async function readEvents(eventIds: string[]): Promise<void> {
  const ids = eventIds.slice(0, MAX_READ);
  const further = eventIds.length > MAX_READ && readEvents(eventIds.slice(MAX_READ));
  const askedAt = Date.now();
  const rows = await readTwice('readEvents', () =>
    backendClient.from('events').select(EVENT_WITH_AUTHOR).in('id', ids),
  );
  if (rows) {
    eventStore.learn(normalizeEvents(rows), askedAt);
    const unread = ids.filter((id) => !rows.some((row) => row.id === id));
    const plans =
      unread.length && (await currentUserId()) ? await readTwice('readEvents', () => askPlans()) : [];
    const held = plans?.map(({ event }) => event).filter(({ id }) => unread.includes(id));
    if (held) {
      const gone = unread.filter((id) => !held.some((event) => event.id === id));
      eventStore.learn([...held, ...gone.map((id) => ({ id, status: 'deleted' }) as Event)]);
    }
  }
  await further;
}

const asEvents = (found: unknown) => found as readonly Event[];

/**
 * Reads events for a list that draws them out of the one memory. Nobody may have heard of their changes since they were known
 * there: the old place would stand over the new one.
 */
export async function readListed<T extends object>(
  read: () => Promise<T | undefined>,
  eventsIn: (found: T) => readonly Event[] = asEvents,
): Promise<T | undefined> {
  const startedAt = Date.now();
  const found = await read();
  if (!found) return undefined;
  const known = eventsIn(found).filter(({ id }) => eventStore.event(id));
  // Some lists know less of who invites.
  const rows = known.map((event) => ({ ...event, profiles: undefined }));
  eventStore.learn(rows, whenAsked(found) ?? startedAt);
  return found;
}

/** A line that was lost for less than this may come back without anybody noticing. */
const AGAIN_MS = 15_000;
/** Events that are read as soon as that is possible. */
const awaited = new Set<string>();

/** The same after a change that got no clear answer. It may stand, and its guests have heard of it: its host does once anybody can say. */
export async function readChanged(eventId: string): Promise<boolean> {
  if (await readEvent(eventId)) return true;
  if (awaited.has(eventId)) return false;
  awaited.add(eventId);
  const again = () => {
    awaited.delete(eventId);
    end();
    clearTimeout(timer);
    void readChanged(eventId);
  };
  const end = whenBack(again);
  const timer = setTimeout(again, AGAIN_MS);
  return false;
}

/**
 * Reads what the viewer did with these events, whose hosts they follow, and how many they know are going. Answers
 * nothing when that could not be read.
 */
export async function readOwnMarks(eventIds: string[], userId: string) {
  const askedAt = Date.now();
  const isSame = samePerson();
  // Where no answer comes, a Touch Down that waits here would be offered anew.
  void waitingCheckins(userId).then((waiting) => {
    // They have left the places before.
    const [eventId, isHere] = [...waiting].at(-1) ?? [];
    if (eventId && eventIds.includes(eventId) && isSame())
      eventStore.learnMarks(eventId, { isHere }, askedAt);
  });
  const standings = await readStandings(eventIds, userId);
  if (!isSame()) return standings;
  for (const { eventId, hostId, isFollowing, marks } of standings ?? []) {
    if (hostId) eventStore.learnFollow(hostId, isFollowing, askedAt);
    eventStore.learnMarks(eventId, marks, askedAt);
  }
  return standings;
}

/** The backend answers for so many at once. */
const MAX_IDS = 200;
/** The last visit's list and the first page come one after the other, and their marks once. */
const FRESH_MS = 5000;
/** Cards between the reader and those whose marks are still to come. */
const AHEAD = 20;

/** Reads the marks of a list as the reader comes to them. */
export function createMarksReader() {
  const asked = new Set<string>();
  let isSame = samePerson();
  let since = 0;
  return {
    /** Those around this place; `again` reads known ones anew, unless that has just been done. */
    read(events: { id: string }[], from: number, userId: string | null, again = false) {
      if (!userId) return;
      if (!isSame() || (again && Date.now() - since > FRESH_MS)) asked.clear();
      if (!asked.size) since = Date.now();
      isSame = samePerson();
      // Some may have joined a list that is known already.
      if (events.slice(from, from + AHEAD + 1).every(({ id }) => asked.has(id))) return;
      const ids = events.slice(from, from + MAX_IDS).flatMap(({ id }) => (asked.has(id) ? [] : [id]));
      for (const id of ids) asked.add(id);
      void readOwnMarks(ids, userId).then((standings) => {
        if (!standings) for (const id of ids) asked.delete(id);
      });
    },
  };
}
