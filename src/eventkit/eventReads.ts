import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { callRead } from '../core/backend/requests';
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

/** Refetches an event and updates all screens. Returns false if the request fails. */
export async function readEvent(eventId: string) {
  const askedAt = Date.now();
  QueryCache.invalidate(queryKey('event', eventId));
  const row = await FeedManager.fetchSingle(eventId);
  if (row) eventStore.learn([row], askedAt);
  else if (row === null) eventStore.learn([{ id: eventId, status: 'deleted' } as Event]);
  return row !== undefined;
}

/** More ids would exceed the maximum URL length. */
const MAX_EVENTS_PER_REQUEST = 100;

/** Refetches several events with one request per 100. */
export async function readEvents(eventIds: string[]): Promise<void> {
  const ids = eventIds.slice(0, MAX_EVENTS_PER_REQUEST);
  const remaining =
    eventIds.length > MAX_EVENTS_PER_REQUEST && readEvents(eventIds.slice(MAX_EVENTS_PER_REQUEST));
  const askedAt = Date.now();
  const rows = await callRead(
    'readEvents',
    () => backendClient.from('events').select(EVENT_WITH_AUTHOR).in('id', ids),
    { attempts: 2 },
  );
  if (rows) {
    eventStore.learn(normalizeEvents(rows), askedAt);
    const unread = ids.filter((id) => !rows.some((row) => row.id === id));
    const plans =
      unread.length && (await currentUserId())
        ? await callRead('readEvents', () => requestPlannedEvents(), { attempts: 2 })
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
 * Reads a list of events and refreshes the stored copies. Otherwise the list would show outdated rows, since
 * live updates may have been missed.
 */
export async function readEventList<T extends object>(
  read: () => Promise<T | undefined>,
  eventsIn: (result: T) => readonly Event[] = asEvents,
): Promise<T | undefined> {
  const startedAt = Date.now();
  const result = await read();
  if (!result) return undefined;
  const storedEvents = eventsIn(result).filter(({ id }) => eventStore.event(id));
  // Some lists contain fewer fields of the host, so keep the stored ones.
  const rows = storedEvents.map((event) => ({ ...event, profiles: undefined }));
  eventStore.learn(rows, getRequestTime(result) ?? startedAt);
  return result;
}

/** Retry delay for short connection losses, which don't trigger `onReconnect`. */
const RETRY_DELAY_MS = 15_000;
/** Events that will be refetched once the connection is back. */
const retryingEventIds = new Set<string>();

/**
 * Refetches an event after a change whose response was lost. Retries until it succeeds, as attendees may have
 * been notified of the change.
 */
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
 * Reads the viewer's own state for these events: their actions, followed hosts and friends who are going.
 * Returns undefined if the request fails.
 */
export async function refreshViewerStatuses(eventIds: string[], userId: string) {
  const askedAt = Date.now();
  const isSameSession = createSessionGuard();
  // Apply queued Touch Downs too, so that Touch Down isn't offered again while offline.
  void readPendingCheckins(userId).then((queuedCheckins) => {
    // Only the last Touch Down counts, as it ends the previous one.
    const [eventId, isHere] = [...queuedCheckins].at(-1) ?? [];
    if (eventId && eventIds.includes(eventId) && isSameSession())
      eventStore.updateViewerStatus(eventId, { isHere }, askedAt);
  });
  const viewerStatuses = await readViewerStatuses(eventIds, userId);
  if (!isSameSession()) return viewerStatuses;
  for (const { eventId, hostId, isFollowing, status } of viewerStatuses ?? []) {
    if (hostId) eventStore.learnFollow(hostId, isFollowing, askedAt);
    eventStore.updateViewerStatus(eventId, status, askedAt);
  }
  return viewerStatuses;
}

/** Maximum number of ids that the database function `own_marks` handles. */
const MAX_IDS_PER_REQUEST = 200;
/**
 * Time in which the same events aren't read again: the first page replaces the cached list shortly after it.
 */
const STATE_REUSE_MS = 5000;
/** Number of cards below the current one whose state has to be loaded. */
const PREFETCH_CARDS = 20;

/** Creates a reader that loads the viewer's state for a list while the user scrolls. */
export function createViewerStatusReader() {
  const requestedIds = new Set<string>();
  let isSameSession = createSessionGuard();
  let startedAt = 0;
  return {
    /**
     * Reads the state for events from index `from` on. `isRefresh` refetches known ones, unless they were
     * read just before.
     */
    read(events: { id: string }[], from: number, userId: string | null, isRefresh = false) {
      if (!userId) return;
      if (!isSameSession() || (isRefresh && Date.now() - startedAt > STATE_REUSE_MS)) requestedIds.clear();
      if (!requestedIds.size) startedAt = Date.now();
      isSameSession = createSessionGuard();
      // Check each event, as new ones may have been inserted into the list.
      if (events.slice(from, from + PREFETCH_CARDS + 1).every(({ id }) => requestedIds.has(id))) return;
      const ids = events
        .slice(from, from + MAX_IDS_PER_REQUEST)
        .flatMap(({ id }) => (requestedIds.has(id) ? [] : [id]));
      for (const id of ids) requestedIds.add(id);
      void refreshViewerStatuses(ids, userId).then((viewerStatuses) => {
        if (!viewerStatuses) for (const id of ids) requestedIds.delete(id);
      });
    },
  };
}
