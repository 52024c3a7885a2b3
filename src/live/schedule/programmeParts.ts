import { DAY_MS, eventEnd, eventStart, HOUR_MS, instantAt } from '../../core/time/time';
import { parseTimeToMinutes, sortByPlayTime } from '../../data/events/feeds/playOrder';
import type { PublicProgramme } from '../../data/events/publicProgramme';
import type { Event, ScheduleSlot } from '../../data/records';

/** Part of the programme, from the schedule or from the team's lists. */
export interface ProgrammePart extends ScheduleSlot {
  key: string;
  until?: string | null;
  role?: string | null;
  /** Stage or room. */
  place?: string | null;
  /** Time when the event's team marked it as live. */
  markedLiveAt?: string | null;
  /** Whether the day is unknown in an event of several days. */
  isAnyDay?: boolean;
}

export type ProgrammeEvent = Pick<Event, 'schedule' | 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

const normalizeName = (text: string | null | undefined) => (text ?? '').trim().toLowerCase();
const hasPartName = (part: ProgrammePart, name: string) =>
  [part.title, part.performer].some((partName) => normalizeName(partName) === name);

/** Returns whether the part exists only in the schedule, not in the team's own lists. */
const isFromSchedule = ({ until }: ProgrammePart) => until === undefined;

/**
 * Adds an act or session, or merges it with its entry in the schedule. The time set by the team wins, since
 * it is updated during the night.
 */
function mergePart(parts: ProgrammePart[], entry: ProgrammePart): ProgrammePart[] {
  const names = [entry.title, entry.performer].map(normalizeName).filter(Boolean);
  const similarParts = parts.filter((part) => names.some((name) => hasPartName(part, name)));
  // An artist who is listed at another time plays a second set.
  const existingPart =
    similarParts.find(({ time }) => parseTimeToMinutes(time) === parseTimeToMinutes(entry.time)) ??
    similarParts.find((part) => isFromSchedule(part) || !part.time || !entry.time);
  if (!existingPart) return [...parts, entry];
  const mergedPart: ProgrammePart = {
    ...existingPart,
    time: entry.time || existingPart.time,
    performer:
      existingPart.performer ||
      (hasPartName(existingPart, normalizeName(entry.title)) ? entry.performer : entry.title),
    notes: existingPart.notes || entry.notes,
    role: entry.role || existingPart.role,
    place: entry.place || existingPart.place,
    until: entry.until || existingPart.until || null,
    markedLiveAt: entry.markedLiveAt || existingPart.markedLiveAt,
  };
  return parts.map((part) => (part === existingPart ? mergedPart : part));
}

function partDayOf(event: ProgrammeEvent, date: string | null): Pick<ProgrammePart, 'day' | 'isAnyDay'> {
  const [first, partDate] = [instantAt(event.event_date ?? ''), instantAt(date ?? '')];
  if (first && partDate)
    return { day: Math.max(1, Math.round((partDate.getTime() - first.getTime()) / DAY_MS) + 1) };
  const [start, end] = [eventStart(event), eventEnd(event)];
  return { day: 1, isAnyDay: !!start && !!end && end.getTime() - start.getTime() > DAY_MS };
}

/** Returns whether a session is live. A late start also moves its end. */
function isSessionLive(
  { is_live, went_live_at, start_time, end_time }: PublicProgramme['sessions'][number],
  now: Date,
) {
  if (!is_live || !went_live_at) return false;
  const [from, to] = [parseTimeToMinutes(start_time), parseTimeToMinutes(end_time)];
  const durationMs = from === null || to === null ? HOUR_MS : (((to - from + 1440) % 1440) * HOUR_MS) / 60;
  return Date.parse(went_live_at) + durationMs > now.getTime();
}

/** Merges the schedule with sessions and acts, without duplicates, in chronological order. */
export function programmePartsOf(
  event: ProgrammeEvent,
  bill: PublicProgramme | null | undefined,
  now: Date,
): ProgrammePart[] {
  const scheduleParts = (event.schedule ?? []).map(
    (slot, index): ProgrammePart => ({ ...slot, key: `slot ${index}` }),
  );
  if (!bill?.acts.length && !bill?.sessions.length) return scheduleParts;
  const sessions = bill.sessions.map(
    (session): ProgrammePart => ({
      key: session.id,
      title: session.title,
      performer: session.speaker,
      time: session.start_time,
      until: session.end_time,
      place: session.room,
      notes: session.description,
      markedLiveAt: isSessionLive(session, now) ? session.went_live_at : null,
      ...partDayOf(event, session.session_date),
    }),
  );
  const acts = bill.acts.map(
    (act): ProgrammePart => ({
      key: act.id,
      title: act.name,
      role: act.role,
      time: act.set_start,
      until: act.set_end,
      place: act.stage,
      notes: act.bio,
      // An artist entered as free text has no id, so compare names.
      markedLiveAt: bill.playing.find(({ lineup_id, artist_name }) =>
        lineup_id ? lineup_id === act.id : normalizeName(artist_name) === normalizeName(act.name),
      )?.started_at,
      ...partDayOf(event, act.set_date),
    }),
  );
  return sortByPlayTime(event, [...sessions, ...acts].reduce(mergePart, scheduleParts), ({ time }) => ({
    time,
  }));
}
