import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { readWithRetry } from '../core/backend/requests';
import { createSessionGuard } from '../core/store/userSession';
import { readPendingCheckins } from '../data/events/door/checkinQueue';
import { requestPlannedEvents } from '../data/events/door/ownTickets';
import { FeedManager } from '../data/events/feeds/feedManager';
import { normalizeEvents } from '../data/events/normalizeEvent';
import { readViewerStatuses } from '../data/events/viewerStatus';
import { queryKey } from '../data/kit/cacheKeys';
import { getRequestTime, QueryCache } from '../data/kit/queryCache';
import { EVENT_WITH_AUTHOR, type Event } from '../data/records';
import { onReconnect } from '../device/network/connection';
import { eventStore } from './eventStore';

/** Reads an event anew for every screen that shows it. */
export async function readEvent(eventId: string) {
  const askedAt = Date.now();
  QueryCache.invalidate(queryKey('event', eventId));
  const row = await FeedManager.fetchSingle(eventId);
  if (row) eventStore.learn([row], askedAt);
  else if (row === null) eventStore.learn([{ id: eventId, status: 'deleted' } as Event]);
  return row !== undefined;
}

/** More ids do not fit into an address. */
const MAX_EVENTS_PER_REQUEST = 100;

/** The same for several, in one request. */
export async function readEvents(eventIds: string[]): Promise<void> {
  const ids = eventIds.slice(0, MAX_EVENTS_PER_REQUEST);
  const remaining =
    eventIds.length > MAX_EVENTS_PER_REQUEST && readEvents(eventIds.slice(MAX_EVENTS_PER_REQUEST));
  const askedAt = Date.now();
  const rows = await readWithRetry('readEvents', () =>
    backendClient.from('events').select(EVENT_WITH_AUTHOR).in('id', ids),
  );
  if (rows) {
    eventStore.learn(normalizeEvents(rows), askedAt);
    const unread = ids.filter((id) => !rows.some((row) => row.id === id));
    const plans =
      unread.length && (await currentUserId())
        ? await readWithRetry('readEvents', () => requestPlannedEvents())
        : [];
    const suspendedEvents = plans?.map(({ event }) => event).filter(({ id }) => unread.includes(id));
    if (suspendedEvents) {
      const missingIds = unread.filter((id) => !suspendedEvents.some((event) => event.id === id));
      eventStore.learn([...suspendedEvents, ...missingIds.map((id) => ({ id, status: 'deleted' }) as Event)]);
    }
  }
  await remaining;
}

const asEvents = (result: unknown) => result as readonly Event[];

/**
 * Reads events for a list that draws them out of the one memory. Nobody may have heard of their changes since they were known
 * there: the old place would stand over the new one.
 */
export async function readEventList<T extends object>(
  read: () => Promise<T | undefined>,
  eventsIn: (found: T) => readonly Event[] = asEvents,
): Promise<T | undefined> {
  const startedAt = Date.now();
  const result = await read();
  if (!result) return undefined;
  const storedEvents = eventsIn(result).filter(({ id }) => eventStore.event(id));
  // Some lists know less of who invites.
  const rows = storedEvents.map((event) => ({ ...event, profiles: undefined }));
  eventStore.learn(rows, getRequestTime(result) ?? startedAt);
  return result;
}

/** A line that was lost for less than this may come back without anybody noticing. */
const RETRY_DELAY_MS = 15_000;
/** Events that are read as soon as that is possible. */
const retryingEventIds = new Set<string>();

/** The same after a change that got no clear answer. It may stand, and its guests have heard of it: its host does once anybody can say. */
export async function readChangedEvent(eventId: string): Promise<boolean> {
  if (await readEvent(eventId)) return true;
  if (retryingEventIds.has(eventId)) return false;
  retryingEventIds.add(eventId);
  const retry = () => {
    retryingEventIds.delete(eventId);
    unsubscribe();
    clearTimeout(timer);
    void readChangedEvent(eventId);
  };
  const unsubscribe = onReconnect(retry);
  const timer = setTimeout(retry, RETRY_DELAY_MS);
  return false;
}

/**
 * Reads what the viewer did with these events, whose hosts they follow, and how many they know are going. Answers
 * nothing when that could not be read.
 */
export async function readViewerEventStates(eventIds: string[], userId: string) {
  const askedAt = Date.now();
  const isSame = createSessionGuard();
  // Where no answer comes, a Touch Down that waits here would be offered anew.
  void readPendingCheckins(userId).then((queuedCheckins) => {
    // They have left the places before.
    const [eventId, isHere] = [...queuedCheckins].at(-1) ?? [];
    if (eventId && eventIds.includes(eventId) && isSame())
      eventStore.learnMarks(eventId, { isHere }, askedAt);
  });
  const viewerStatuses = await readViewerStatuses(eventIds, userId);
  if (!isSame()) return viewerStatuses;
  for (const { eventId, hostId, isFollowing, marks } of viewerStatuses ?? []) {
    if (hostId) eventStore.learnFollow(hostId, isFollowing, askedAt);
    eventStore.learnMarks(eventId, marks, askedAt);
  }
  return viewerStatuses;
}

/** The backend answers for so many at once. */
const MAX_IDS_PER_REQUEST = 200;
/** The last visit's list and the first page come one after the other, and their marks once. */
const REUSE_MS = 5000;
/** Cards between the reader and those whose marks are still to come. */
const PREFETCH_CARDS = 20;

/** Reads the marks of a list as the reader comes to them. */
export function createViewerStateReader() {
  const requestedIds = new Set<string>();
  let isSame = createSessionGuard();
  let since = 0;
  return {
    /** Those around this place; `again` reads known ones anew, unless that has just been done. */
    read(events: { id: string }[], from: number, userId: string | null, isRefresh = false) {
      if (!userId) return;
      if (!isSame() || (isRefresh && Date.now() - since > REUSE_MS)) requestedIds.clear();
      if (!requestedIds.size) since = Date.now();
      isSame = createSessionGuard();
      // Some may have joined a list that is known already.
      if (events.slice(from, from + PREFETCH_CARDS + 1).every(({ id }) => requestedIds.has(id))) return;
      const ids = events
        .slice(from, from + MAX_IDS_PER_REQUEST)
        .flatMap(({ id }) => (requestedIds.has(id) ? [] : [id]));
      for (const id of ids) requestedIds.add(id);
      void readViewerEventStates(ids, userId).then((viewerStatuses) => {
        if (!viewerStatuses) for (const id of ids) requestedIds.delete(id);
      });
    },
  };
}
