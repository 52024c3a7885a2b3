import { isEqual } from '../core/isEqual';
import { createKeyedStore, useKeyedValue } from '../core/store/keyedStore';
import { onSignOut } from '../core/store/userSession';
import { isOver } from '../data/events/eventHours';
import type { Event, RsvpStatus } from '../data/records';
import { isEventUnavailable } from './eventAvailability';
import { hasTimeOrPlaceChanged } from './hasTimeOrPlaceChanged';

/** The viewer's own actions and relation to an event. */
export interface ViewerStatus {
  rsvp: RsvpStatus | null;
  /** Tier in which the viewer has a spot, if known. */
  tier: string | null;
  /** Waitlist that the viewer has joined: a tier id or `ANY_TIER`. */
  line: string | null;
  isVibed: boolean;
  isSaved: boolean;
  userReaction: string | null;
  /** True after a Touch Down, even one that is still queued. */
  isHere: boolean;
  hasReminder: boolean;
  isInCalendar: boolean;
  /** Number of followed people who are going. */
  crewCount: number;
  /** True if the viewer performs, plays or judges at the event. */
  performs: boolean;
  /** True if the viewer is on the event's team. */
  inTeam: boolean;
}

const EMPTY_VIEWER_STATUS: ViewerStatus = {
  rsvp: null,
  tier: null,
  line: null,
  isVibed: false,
  isSaved: false,
  userReaction: null,
  isHere: false,
  hasReminder: false,
  isInCalendar: false,
  crewCount: 0,
  performs: false,
  inTeam: false,
};

/** Public counts that change with the viewer's own actions. */
const PUBLIC_COUNTS = [
  ['isVibed', 'vibe_count', ({ isVibed }: ViewerStatus) => Number(isVibed)],
  ['rsvp', 'going', ({ rsvp }: ViewerStatus) => Number(rsvp === 'going')],
] as const;

type FieldValues = Record<string, unknown>;

interface PendingTap {
  /** Number of pending requests for this field. */
  pendingCount: number;
  since: number;
  /** When the last request finished, or the time of the latest separate count update. */
  endedAt: number;
  /** Value received from the backend while a request was pending. */
  latestValue?: unknown;
}

const events = createKeyedStore<Event | null>(null);
const requestTimes = new Map<string, number>();
const viewerStatuses = createKeyedStore(EMPTY_VIEWER_STATUS);
const follows = createKeyedStore(false);
const NO_IDS: ReadonlySet<string> = new Set();
/** Ids of blocked hosts. They share one key, because lists need all of them. */
const blockedHosts = createKeyedStore(NO_IDS);
/** Ids of cancelled, deleted and suspended events, all under one key. */
const endedEvents = createKeyedStore(NO_IDS);
const moveListeners = new Set<(event: Event) => void>();
const pendingTaps = new Map<string, PendingTap>();
const pendingTapOf = (key: string): PendingTap =>
  pendingTaps.get(key) ?? { pendingCount: 0, since: 0, endedAt: 0 };

onSignOut(() => {
  pendingTaps.clear();
  viewerStatuses.clear();
  follows.clear();
  blockedHosts.clear();
});

/** Returns 0 for a time in the future, which is left over from a wrong device clock. */
const pastTimeOrZero = (at = 0) => (at > Date.now() ? 0 : at);

/** Returns whether the user's tap is newer than the request that returned this value. */
function isOverriddenByTap(id: string, name: string, askedAt: number, value: unknown) {
  const tap = pendingTaps.get(`${id}:${name}`);
  if (!tap) return false;
  if (!tap.pendingCount) return pastTimeOrZero(tap.endedAt) > askedAt;
  if (askedAt >= tap.since) tap.latestValue = value;
  return true;
}

function toggleId(ids: typeof blockedHosts, id: string, isAdded: boolean) {
  const before = ids.get('');
  if (before.has(id) === isAdded) return;
  ids.set('', new Set(isAdded ? [...before, id] : [...before].filter((item) => item !== id)));
}

/**
 * Merges received fields into the stored row. Missing columns keep their value, fields of lists (`_…`) are
 * ignored, and an unchanged row keeps its identity.
 */
function mergeChanges<E extends object>(
  current: E,
  received: object,
  isKept?: (name: string, value: unknown) => boolean,
) {
  const before = current as FieldValues;
  let next = before;
  for (const [name, value] of Object.entries(received)) {
    if (value === undefined || name.startsWith('_')) continue;
    // Call `isKept` first: it also records the received value of a field with a pending tap.
    if (isKept?.(name, value) || isEqual(before[name], value)) continue;
    if (next === before) next = { ...before };
    next[name] = value;
  }
  return next as E;
}

/**
 * In-memory store of events, the viewer's own state for each, and the hosts they follow. All screens read
 * from it, so that they are consistent.
 */
export const eventStore = {
  event: events.get,
  /** When the stored row was requested. */
  readAt: (id: string) => pastTimeOrZero(requestTimes.get(id)),
  viewerStatus: viewerStatuses.get,
  isFollowing: follows.get,

  /**
   * Stores received rows. `requestedAt` is the time of the request and defaults to now. With `hasOnlyCounts`,
   * the age of the other fields doesn't change.
   */
  learn(rows: Event[], requestedAt?: number, hasOnlyCounts = false) {
    const askedAt = requestedAt ?? Date.now();
    for (const row of rows) {
      const { id } = row;
      const current = events.get(id);
      const isOutdated = askedAt < pastTimeOrZero(requestTimes.get(id));
      if (!isOutdated && !hasOnlyCounts) requestTimes.set(id, askedAt);
      if (current === row) continue;
      const isKept = (name: string, value: unknown) =>
        isOutdated
          ? current?.[name as keyof Event] !== undefined
          : isOverriddenByTap(id, name, askedAt, value);
      const next = current ? mergeChanges(current, row, isKept) : row;
      events.set(id, next);
      if (hasOnlyCounts)
        for (const name of Object.keys(row)) {
          const key = `${id}:${name}`;
          const tap = pendingTapOf(key);
          pendingTaps.set(
            key,
            Object.assign(tap, { endedAt: Math.max(pastTimeOrZero(tap.endedAt), askedAt) }),
          );
        }
      toggleId(endedEvents, id, isEventUnavailable(next));
      if (!current || !hasTimeOrPlaceChanged(current, next)) continue;
      // The calendar entry has the old time or location.
      if (viewerStatuses.get(id).isInCalendar) viewerStatuses.change(id, { isInCalendar: false });
      for (const listener of moveListeners) listener(next);
    }
  },

  /** Calls the listener whenever an event has a new time or location, no matter where the row came from. */
  watchMoves: (listener: (event: Event) => void) => void moveListeners.add(listener),

  /** Stores the viewer's own state as received from the backend. */
  updateViewerStatus(id: string, received: Partial<ViewerStatus>, askedAt: number) {
    const fields: Partial<ViewerStatus> = Object.fromEntries(
      Object.entries(received).filter(([name, value]) => !isOverriddenByTap(id, name, askedAt, value)),
    );
    // The tier belongs to the RSVP: if a newer tap overrides the RSVP, ignore the received tier too.
    if ('rsvp' in received && !('rsvp' in fields)) delete fields.tier;
    viewerStatuses.change(id, fields);
  },

  learnFollow(hostId: string, isFollowing: boolean, requestedAt?: number) {
    if (!isOverriddenByTap(hostId, 'follow', requestedAt ?? Date.now(), isFollowing))
      follows.set(hostId, isFollowing);
  },

  /** Applies or reverts an action of the viewer, including the public counts. */
  mark(id: string, fields: Partial<ViewerStatus>) {
    const before = viewerStatuses.get(id);
    viewerStatuses.change(id, fields);
    const event = events.get(id);
    for (const [, column, count] of PUBLIC_COUNTS) {
      const step = count(viewerStatuses.get(id)) - count(before);
      if (event && step) events.change(id, { [column]: Math.max(0, (event[column] || 0) + step) });
    }
  },

  /** Records a Touch Down and ends the one at any other running event. */
  recordTouchDown(id: string) {
    for (const [otherId, { isHere }] of viewerStatuses.entries()) {
      const event = events.get(otherId);
      if (isHere && event && !isOver(event, new Date())) viewerStatuses.change(otherId, { isHere: false });
    }
    viewerStatuses.change(id, { isHere: true });
  },

  follow: follows.set,

  /** Removes the host's events from lists that were loaded before the block. */
  block: (hostId: string, isBlocked: boolean) => toggleId(blockedHosts, hostId, isBlocked),

  /** Returns the number of pending requests for this field. */
  pendingRequestCount: (id: string, name: keyof ViewerStatus) =>
    pendingTaps.get(`${id}:${name}`)?.pendingCount ?? 0,

  /**
   * Protects a field with a pending tap from being overwritten by older responses. Call the returned function
   * when the request has finished.
   */
  hold(id: string, name: keyof ViewerStatus | 'follow') {
    const column = PUBLIC_COUNTS.find(([mark]) => mark === name)?.[1];
    const protectedTaps = [name, ...(column ? [column] : [])].map((field) => {
      const key = `${id}:${field}`;
      const tap = pendingTapOf(key);
      if (!tap.pendingCount++) Object.assign(tap, { since: Date.now(), latestValue: undefined });
      pendingTaps.set(key, tap);
      return { key, tap };
    });
    return () => {
      for (const { key, tap } of protectedTaps) {
        if (pendingTaps.get(key) !== tap || --tap.pendingCount) continue;
        tap.endedAt = Date.now();
        // Other users may have changed the count in the meantime.
        if (column && key.endsWith(column) && tap.latestValue !== undefined)
          events.change(id, { [column]: tap.latestValue });
      }
    };
  },
};

/** Merges a row with the latest stored values and re-renders on changes. */
export function useEvent<E extends Event>(row: E): E {
  const current = useKeyedValue(events, row.id);
  return current && current !== (row as Event) ? mergeChanges(row, current) : row;
}

/** Returns the stored event with this id, or null if it isn't loaded. */
export const useStoredEvent = (id: string) => useKeyedValue(events, id);

export const useStoredViewerStatus = (eventId: string) => useKeyedValue(viewerStatuses, eventId);
export const useIsFollowingHost = (hostId: string) => useKeyedValue(follows, hostId);

interface ListableEvent extends Partial<Pick<Event, 'status' | 'deleted_at' | 'auto_hidden'>> {
  id: string;
  author_id?: string | null;
}

/**
 * Returns a function that checks whether an event may be listed. Excludes cancelled, deleted and suspended
 * events and those of blocked hosts, even if a cached list contains them.
 */
export function useIsEventListed() {
  const endedIds = useKeyedValue(endedEvents, '');
  const blockedIds = useKeyedValue(blockedHosts, '');
  return (event: ListableEvent) =>
    !isEventUnavailable(event) &&
    !endedIds.has(event.id) &&
    !(event.author_id && blockedIds.has(event.author_id));
}
