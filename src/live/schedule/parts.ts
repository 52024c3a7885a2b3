import { DAY, dateAt, eventEnd, eventStart, HOUR } from '../../core/time/time';
import type { Bill } from '../../data/events/bill';
import { inPlayOrder, minutesOf } from '../../data/events/feeds/playOrder';
import type { Event, ScheduleSlot } from '../../data/records';

/** One part of the programme, wherever it was typed. */
export interface Part extends ScheduleSlot {
  key: string;
  until?: string | null;
  role?: string | null;
  /** Its stage or room. */
  place?: string | null;
  /** Since when the event's team says that it is on. */
  saidAt?: string | null;
  /** Of an event that lasts days, and nobody said on which. */
  isAnyDay?: boolean;
}

export type Programme = Pick<Event, 'schedule' | 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

const plain = (text: string | null | undefined) => (text ?? '').trim().toLowerCase();
const isNamed = (part: Part, name: string) => [part.title, part.performer].some((one) => plain(one) === name);

/** As the schedule has it: the team gave it no place in its own lists. */
const isTyped = ({ until }: Part) => until === undefined;

/** An act that the schedule names too is one part, at the time that the team keeps true during the night. */
function withPart(parts: Part[], entry: Part): Part[] {
  const names = [entry.title, entry.performer].map(plain).filter(Boolean);
  const alike = parts.filter((part) => names.some((name) => isNamed(part, name)));
  // The same people at another hour play a second set.
  const known =
    alike.find(({ time }) => minutesOf(time) === minutesOf(entry.time)) ??
    alike.find((part) => isTyped(part) || !part.time || !entry.time);
  if (!known) return [...parts, entry];
  const joined: Part = {
    ...known,
    time: entry.time || known.time,
    performer: known.performer || (isNamed(known, plain(entry.title)) ? entry.performer : entry.title),
    notes: known.notes || entry.notes,
    role: entry.role || known.role,
    place: entry.place || known.place,
    until: entry.until || known.until || null,
    saidAt: entry.saidAt || known.saidAt,
  };
  return parts.map((part) => (part === known ? joined : part));
}

function dayOf(event: Programme, date: string | null): Pick<Part, 'day' | 'isAnyDay'> {
  const [first, own] = [dateAt(event.event_date ?? ''), dateAt(date ?? '')];
  if (first && own) return { day: Math.max(1, Math.round((own.getTime() - first.getTime()) / DAY) + 1) };
  const [start, end] = [eventStart(event), eventEnd(event)];
  return { day: 1, isAnyDay: !!start && !!end && end.getTime() - start.getTime() > DAY };
}

/** A session that began late ends late. */
function isStillOn({ is_live, went_live_at, start_time, end_time }: Bill['sessions'][number], now: Date) {
  if (!is_live || !went_live_at) return false;
  const [from, to] = [minutesOf(start_time), minutesOf(end_time)];
  const lasts = from === null || to === null ? HOUR : (((to - from + 1440) % 1440) * HOUR) / 60;
  return Date.parse(went_live_at) + lasts > now.getTime();
}

/** The event's schedule with its sessions and acts, nothing twice, in the order in which it happens. */
export function partsOf(event: Programme, bill: Bill | null | undefined, now: Date): Part[] {
  const typed = (event.schedule ?? []).map((slot, at): Part => ({ ...slot, key: `slot ${at}` }));
  if (!bill?.acts.length && !bill?.sessions.length) return typed;
  const sessions = bill.sessions.map(
    (session): Part => ({
      key: session.id,
      title: session.title,
      performer: session.speaker,
      time: session.start_time,
      until: session.end_time,
      place: session.room,
      notes: session.description,
      saidAt: isStillOn(session, now) ? session.went_live_at : null,
      ...dayOf(event, session.session_date),
    }),
  );
  const acts = bill.acts.map(
    (act): Part => ({
      key: act.id,
      title: act.name,
      role: act.role,
      time: act.set_start,
      until: act.set_end,
      place: act.stage,
      notes: act.bio,
      // Who was typed by hand is no act's id.
      saidAt: bill.playing.find(({ lineup_id, artist_name }) =>
        lineup_id ? lineup_id === act.id : plain(artist_name) === plain(act.name),
      )?.started_at,
      ...dayOf(event, act.set_date),
    }),
  );
  return inPlayOrder(event, [...sessions, ...acts].reduce(withPart, typed), ({ time }) => ({ time }));
}
