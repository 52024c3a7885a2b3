import { isEqual } from '../core/isEqual';
import { createKeyedStore, useKeyedValue } from '../core/store/keyedStore';
import { onSignOut } from '../core/store/userSession';
import { isOver } from '../data/events/eventHours';
import type { Event, RsvpStatus } from '../data/records';
import { isEventUnavailable } from './eventAvailability';
import { hasTimeOrPlaceChanged } from './hasTimeOrPlaceChanged';

/** What the viewer did with an event. */
export interface ViewerEventState {
  answer: RsvpStatus | null;
  /** The tier of the event in which the viewer holds a place, as far as that was read. */
  tier: string | null;
  /** The line in which they wait for one, named as in `eventPlaces`. */
  line: string | null;
  isVibed: boolean;
  isSaved: boolean;
  userReaction: string | null;
  /** Touched down, also while that still waits to be sent. */
  isHere: boolean;
  hasReminder: boolean;
  isInCalendar: boolean;
  /** How many of the people the viewer follows are going. */
  crewCount: number;
  /** The event's team has named them among its guests and line-up. */
  performs: boolean;
  /** The viewer helps to run the event. */
  inTeam: boolean;
}

const EMPTY_VIEWER_STATE: ViewerEventState = {
  answer: null,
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

/** What a mark adds to the numbers that everybody sees. */
const PUBLIC_COUNTS = [
  ['isVibed', 'vibe_count', ({ isVibed }: ViewerEventState) => Number(isVibed)],
  ['answer', 'going', ({ answer }: ViewerEventState) => Number(answer === 'going')],
] as const;

type FieldValues = Record<string, unknown>;

interface PendingTap {
  /** How many of the same kind are on their way. */
  pendingCount: number;
  since: number;
  /** When the last of them arrived, or the number was told by itself. */
  endedAt: number;
  /** What was told of the same thing meanwhile. */
  told?: unknown;
}

const events = createKeyedStore<Event | null>(null);
const requestTimes = new Map<string, number>();
const viewerStates = createKeyedStore(EMPTY_VIEWER_STATE);
const follows = createKeyedStore(false);
const NO_IDS: ReadonlySet<string> = new Set();
/** Hosts whom the viewer has blocked; under one key, since lists need all of them. */
const blockedHosts = createKeyedStore(NO_IDS);
/** Events that are off, kept alike. */
const endedEvents = createKeyedStore(NO_IDS);
const moveListeners = new Set<(event: Event) => void>();
const pendingTaps = new Map<string, PendingTap>();
const pendingTapOf = (key: string): PendingTap =>
  pendingTaps.get(key) ?? { pendingCount: 0, since: 0, endedAt: 0 };

onSignOut(() => {
  pendingTaps.clear();
  viewerStates.clear();
  follows.clear();
  blockedHosts.clear();
});

/** A moment that is still to come says nothing: the device's clock was set back since. */
const pastTimeOrZero = (at = 0) => (at > Date.now() ? 0 : at);

/** Whether a tap knows better than an answer that was asked for at this time. */
function isOverriddenByTap(id: string, name: string, askedAt: number, value: unknown) {
  const tap = pendingTaps.get(`${id}:${name}`);
  if (!tap) return false;
  if (!tap.pendingCount) return pastTimeOrZero(tap.endedAt) > askedAt;
  if (askedAt >= tap.since) tap.told = value;
  return true;
}

function toggleId(ids: typeof blockedHosts, id: string, isIn: boolean) {
  const before = ids.get('');
  if (before.has(id) === isIn) return;
  ids.set('', new Set(isIn ? [...before, id] : [...before].filter((item) => item !== id)));
}

/**
 * Lays what was told over what is known. A column that did not come keeps its value, a list's own notes (`_…`) stay
 * with the list, and an equal row stays the same object.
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
    // Asked first: a tap on its way notes what is told, also when that is what is shown.
    if (isKept?.(name, value) || isEqual(before[name], value)) continue;
    if (next === before) next = { ...before };
    next[name] = value;
  }
  return next as E;
}

/**
 * The one memory of events: their rows as they are at this moment, what the viewer did with each, and whose hosts
 * they follow. Every screen draws out of it, so that all say the same.
 */
export const eventStore = {
  event: events.get,
  /** When what is known of it was asked for. */
  readAt: (id: string) => pastTimeOrZero(requestTimes.get(id)),
  marks: viewerStates.get,
  isFollowing: follows.get,

  /**
   * Rows that were read, or arrived live; `asked` is when they were asked for, now when left out. Numbers alone make the rest no newer: where an
   * event has moved may be read in an answer, or on a ticket, that is a moment older.
   */
  learn(rows: Event[], requestedAt?: number, areNumbers = false) {
    const askedAt = requestedAt ?? Date.now();
    for (const row of rows) {
      const { id } = row;
      const current = events.get(id);
      const isOld = askedAt < pastTimeOrZero(requestTimes.get(id));
      if (!isOld && !areNumbers) requestTimes.set(id, askedAt);
      if (current === row) continue;
      const isKept = (name: string, value: unknown) =>
        isOld ? current?.[name as keyof Event] !== undefined : isOverriddenByTap(id, name, askedAt, value);
      const next = current ? mergeChanges(current, row, isKept) : row;
      events.set(id, next);
      if (areNumbers)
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
      // The calendar holds the old time or place.
      if (viewerStates.get(id).isInCalendar) viewerStates.change(id, { isInCalendar: false });
      for (const listener of moveListeners) listener(next);
    }
  },

  /** Tells of every event that turns out to be at another time or place, by whatever road that was learned. */
  watchMoves: (listener: (event: Event) => void) => void moveListeners.add(listener),

  /** What the viewer did with an event, as it is stored. */
  learnMarks(id: string, received: Partial<ViewerEventState>, askedAt: number) {
    const fields: Partial<ViewerEventState> = Object.fromEntries(
      Object.entries(received).filter(([name, value]) => !isOverriddenByTap(id, name, askedAt, value)),
    );
    // A tier is booked with the answer.
    if ('answer' in received && !('answer' in fields)) delete fields.tier;
    viewerStates.change(id, fields);
  },

  learnFollow(hostId: string, isFollowing: boolean, requestedAt?: number) {
    if (!isOverriddenByTap(hostId, 'follow', requestedAt ?? Date.now(), isFollowing))
      follows.set(hostId, isFollowing);
  },

  /** The viewer does something, or it is taken back; the numbers that everybody sees go with it. */
  mark(id: string, fields: Partial<ViewerEventState>) {
    const before = viewerStates.get(id);
    viewerStates.change(id, fields);
    const event = events.get(id);
    for (const [, column, count] of PUBLIC_COUNTS) {
      const step = count(viewerStates.get(id)) - count(before);
      if (event && step) events.change(id, { [column]: Math.max(0, (event[column] || 0) + step) });
    }
  },

  /** A Touch Down: whoever comes to one place has left the others. Where it is over, they were there. */
  land(id: string) {
    for (const [otherId, { isHere }] of viewerStates.entries()) {
      const event = events.get(otherId);
      if (isHere && event && !isOver(event, new Date())) viewerStates.change(otherId, { isHere: false });
    }
    viewerStates.change(id, { isHere: true });
  },

  follow: follows.set,

  /** What was read before a block still holds the host's events. */
  block: (hostId: string, isBlocked: boolean) => toggleId(blockedHosts, hostId, isBlocked),

  /** How many taps of the viewer's wait for their answer. */
  underway: (id: string, name: keyof ViewerEventState) => pendingTaps.get(`${id}:${name}`)?.pendingCount ?? 0,

  /**
   * Until the answered function is called, no answer changes what the viewer has just tapped: the name of a mark, or
   * "follow" with the host's id.
   */
  hold(id: string, name: keyof ViewerEventState | 'follow') {
    const column = PUBLIC_COUNTS.find(([mark]) => mark === name)?.[1];
    const protectedTaps = [name, ...(column ? [column] : [])].map((field) => {
      const key = `${id}:${field}`;
      const tap = pendingTapOf(key);
      if (!tap.pendingCount++) Object.assign(tap, { since: Date.now(), told: undefined });
      pendingTaps.set(key, tap);
      return { key, tap };
    });
    return () => {
      for (const { key, tap } of protectedTaps) {
        if (pendingTaps.get(key) !== tap || --tap.pendingCount) continue;
        tap.endedAt = Date.now();
        // Others may have changed the same number meanwhile.
        if (column && key.endsWith(column) && tap.told !== undefined)
          events.change(id, { [column]: tap.told });
      }
    };
  },
};

/** A row as it is at this moment, wherever it was read. */
export function useEvent<E extends Event>(row: E): E {
  const current = useKeyedValue(events, row.id);
  return current && current !== (row as Event) ? mergeChanges(row, current) : row;
}

/** The same for what only names an event; null while nothing more is known of it. */
export const useStoredEvent = (id: string) => useKeyedValue(events, id);

export const useViewerEventState = (eventId: string) => useKeyedValue(viewerStates, eventId);
export const useIsFollowingHost = (hostId: string) => useKeyedValue(follows, hostId);

interface ListableEvent extends Partial<Pick<Event, 'status' | 'deleted_at' | 'auto_hidden'>> {
  id: string;
  author_id?: string | null;
}

/**
 * Whether an event stands in lists of what is on: no longer once it is called off, removed or hidden, or its host is
 * blocked, whatever a list was told before. All lists ask here.
 */
export function useIsEventListed() {
  const endedIds = useKeyedValue(endedEvents, '');
  const blockedIds = useKeyedValue(blockedHosts, '');
  return (event: ListableEvent) =>
    !isEventUnavailable(event) &&
    !endedIds.has(event.id) &&
    !(event.author_id && blockedIds.has(event.author_id));
}
