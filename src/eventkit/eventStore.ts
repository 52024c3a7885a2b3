import { isSame } from '../core/isSame';
import { createKeyed, useKeyed } from '../core/store/keyed';
import { forgetWithPerson } from '../core/store/personal';
import { isOver } from '../data/events/eventHours';
import type { Event, RsvpStatus } from '../data/records';
import { hasMoved } from './hasMoved';
import { isOff } from './isOff';

/** What the viewer did with an event. */
export interface OwnMarks {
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

const NOTHING: OwnMarks = {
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
const COUNTED = [
  ['isVibed', 'vibe_count', ({ isVibed }: OwnMarks) => Number(isVibed)],
  ['answer', 'going', ({ answer }: OwnMarks) => Number(answer === 'going')],
] as const;

type Values = Record<string, unknown>;

interface Tap {
  /** How many of the same kind are on their way. */
  running: number;
  since: number;
  /** When the last of them arrived, or the number was told by itself. */
  endedAt: number;
  /** What was told of the same thing meanwhile. */
  told?: unknown;
}

const events = createKeyed<Event | null>(null);
const readAt = new Map<string, number>();
const marks = createKeyed(NOTHING);
const follows = createKeyed(false);
const NONE: ReadonlySet<string> = new Set();
/** Hosts whom the viewer has blocked; under one key, since lists need all of them. */
const blocks = createKeyed(NONE);
/** Events that are off, kept alike. */
const ended = createKeyed(NONE);
const onMove = new Set<(event: Event) => void>();
const taps = new Map<string, Tap>();
const tapOf = (key: string): Tap => taps.get(key) ?? { running: 0, since: 0, endedAt: 0 };

forgetWithPerson(() => {
  taps.clear();
  marks.clear();
  follows.clear();
  blocks.clear();
});

/** A moment that is still to come says nothing: the device's clock was set back since. */
const past = (at = 0) => (at > Date.now() ? 0 : at);

/** Whether a tap knows better than an answer that was asked for at this time. */
function isTapped(id: string, name: string, askedAt: number, value: unknown) {
  const tap = taps.get(`${id}:${name}`);
  if (!tap) return false;
  if (!tap.running) return past(tap.endedAt) > askedAt;
  if (askedAt >= tap.since) tap.told = value;
  return true;
}

function putInto(ids: typeof blocks, id: string, isIn: boolean) {
  const before = ids.get('');
  if (before.has(id) === isIn) return;
  ids.set('', new Set(isIn ? [...before, id] : [...before].filter((one) => one !== id)));
}

/**
 * Lays what was told over what is known. A column that did not come keeps its value, a list's own notes (`_…`) stay
 * with the list, and an equal row stays the same object.
 */
function over<E extends object>(known: E, told: object, isKept?: (name: string, value: unknown) => boolean) {
  const before = known as Values;
  let next = before;
  for (const [name, value] of Object.entries(told)) {
    if (value === undefined || name.startsWith('_')) continue;
    // Asked first: a tap on its way notes what is told, also when that is what is shown.
    if (isKept?.(name, value) || isSame(before[name], value)) continue;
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
  readAt: (id: string) => past(readAt.get(id)),
  marks: marks.get,
  isFollowing: follows.get,

  /**
   * Rows that were read, or arrived live; `asked` is when they were asked for, now when left out. Numbers alone make the rest no newer: where an
   * event has moved may be read in an answer, or on a ticket, that is a moment older.
   */
  learn(rows: Event[], asked?: number, areNumbers = false) {
    const askedAt = asked ?? Date.now();
    for (const row of rows) {
      const { id } = row;
      const known = events.get(id);
      const isOld = askedAt < past(readAt.get(id));
      if (!isOld && !areNumbers) readAt.set(id, askedAt);
      if (known === row) continue;
      const isKept = (name: string, value: unknown) =>
        isOld ? known?.[name as keyof Event] !== undefined : isTapped(id, name, askedAt, value);
      const next = known ? over(known, row, isKept) : row;
      events.set(id, next);
      if (areNumbers)
        for (const name of Object.keys(row)) {
          const key = `${id}:${name}`;
          const tap = tapOf(key);
          taps.set(key, Object.assign(tap, { endedAt: Math.max(past(tap.endedAt), askedAt) }));
        }
      putInto(ended, id, isOff(next));
      if (!known || !hasMoved(known, next)) continue;
      // The calendar holds the old time or place.
      if (marks.get(id).isInCalendar) marks.change(id, { isInCalendar: false });
      for (const tell of onMove) tell(next);
    }
  },

  /** Tells of every event that turns out to be at another time or place, by whatever road that was learned. */
  watchMoves: (listener: (event: Event) => void) => void onMove.add(listener),

  /** What the viewer did with an event, as it is stored. */
  learnMarks(id: string, told: Partial<OwnMarks>, askedAt: number) {
    const fields: Partial<OwnMarks> = Object.fromEntries(
      Object.entries(told).filter(([name, value]) => !isTapped(id, name, askedAt, value)),
    );
    // A tier is booked with the answer.
    if ('answer' in told && !('answer' in fields)) delete fields.tier;
    marks.change(id, fields);
  },

  learnFollow(hostId: string, isFollowing: boolean, asked?: number) {
    if (!isTapped(hostId, 'follow', asked ?? Date.now(), isFollowing)) follows.set(hostId, isFollowing);
  },

  /** The viewer does something, or it is taken back; the numbers that everybody sees go with it. */
  mark(id: string, fields: Partial<OwnMarks>) {
    const before = marks.get(id);
    marks.change(id, fields);
    const event = events.get(id);
    for (const [, column, count] of COUNTED) {
      const step = count(marks.get(id)) - count(before);
      if (event && step) events.change(id, { [column]: Math.max(0, (event[column] || 0) + step) });
    }
  },

  /** A Touch Down: whoever comes to one place has left the others. Where it is over, they were there. */
  land(id: string) {
    for (const [other, { isHere }] of marks.entries()) {
      const event = events.get(other);
      if (isHere && event && !isOver(event, new Date())) marks.change(other, { isHere: false });
    }
    marks.change(id, { isHere: true });
  },

  follow: follows.set,

  /** What was read before a block still holds the host's events. */
  block: (hostId: string, isBlocked: boolean) => putInto(blocks, hostId, isBlocked),

  /** How many taps of the viewer's wait for their answer. */
  underway: (id: string, name: keyof OwnMarks) => taps.get(`${id}:${name}`)?.running ?? 0,

  /**
   * Until the answered function is called, no answer changes what the viewer has just tapped: the name of a mark, or
   * "follow" with the host's id.
   */
  hold(id: string, name: keyof OwnMarks | 'follow') {
    const column = COUNTED.find(([mark]) => mark === name)?.[1];
    const held = [name, ...(column ? [column] : [])].map((one) => {
      const key = `${id}:${one}`;
      const tap = tapOf(key);
      if (!tap.running++) Object.assign(tap, { since: Date.now(), told: undefined });
      taps.set(key, tap);
      return { key, tap };
    });
    return () => {
      for (const { key, tap } of held) {
        if (taps.get(key) !== tap || --tap.running) continue;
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
  const known = useKeyed(events, row.id);
  return known && known !== (row as Event) ? over(row, known) : row;
}

/** The same for what only names an event; null while nothing more is known of it. */
export const useKnownEvent = (id: string) => useKeyed(events, id);

export const useMarks = (eventId: string) => useKeyed(marks, eventId);
export const useFollows = (hostId: string) => useKeyed(follows, hostId);

interface Listed extends Partial<Pick<Event, 'status' | 'deleted_at' | 'auto_hidden'>> {
  id: string;
  author_id?: string | null;
}

/**
 * Whether an event stands in lists of what is on: no longer once it is called off, removed or hidden, or its host is
 * blocked, whatever a list was told before. All lists ask here.
 */
export function useStanding() {
  const off = useKeyed(ended, '');
  const blocked = useKeyed(blocks, '');
  return (event: Listed) =>
    !isOff(event) && !off.has(event.id) && !(event.author_id && blocked.has(event.author_id));
}
