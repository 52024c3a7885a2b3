import { MONTHS, weekdayName } from '../../core/time/dates';
import { addDays, dateAt, eventEnd, eventStart, HOUR } from '../../core/time/time';
import { isAfterMidnight, minutesOf } from '../../data/events/feeds/playOrder';
import { type Part, type Programme, partsOf } from './parts';

/** Before this hour a night goes on that began the day before. */
const MORNING = '06:00';

export interface ProgrammeSlot extends Part {
  /** 0 for what has none yet. */
  day: number;
  state: 'later' | 'now' | 'over';
}

export interface ProgrammeDay {
  day: number;
  /** Empty when the event names no day. */
  date: string;
  slots: ProgrammeSlot[];
}

/** "Fri, Dec 18" */
function dateText(day: string) {
  const [, month, date] = day.slice(0, 10).split('-').map(Number);
  return dateAt(day) ? `${weekdayName(day).slice(0, 3)}, ${MONTHS[month - 1].slice(0, 3)} ${date}` : '';
}

const clockOf = (time: string | null | undefined) => {
  const minutes = minutesOf(time);
  return minutes === null ? '' : new Date(minutes * 60_000).toISOString().slice(11, 16);
};

/** What stands after midnight in a night's programme is on the next day. */
function beginOf(event: Programme, { isAnyDay, time }: Part, day: number) {
  const clock = clockOf(time);
  if (!event.event_date || !clock || isAnyDay) return null;
  const isNextDay = isAfterMidnight(event, time) || (clock < MORNING && clock < (event.event_time ?? ''));
  const begin = dateAt(addDays(event.event_date, day - 1 + Number(isNextDay)), clock);
  // Of a party until Saturday morning, 01:00 on the second day is Saturday's already.
  const isTooLate = isNextDay && day > 1 && begin && begin >= (eventEnd(event) ?? begin);
  return isTooLate ? dateAt(addDays(event.event_date, day - 1), clock) : begin;
}

/** What is on at different stages doesn't end each other. */
const isApart = (a: Part, b: Part) => !!a.place && !!b.place && a.place !== b.place;

/**
 * Each lasts until its own end, else until the next one begins, the last of a day until the doors close, and none longer
 * than the event.
 */
function stateOf(event: Programme, parts: Part[], begins: (Date | null)[], at: number, now: Date) {
  const begin = begins[at];
  if (!begin || begin > now) return 'later';
  const [from, to] = [minutesOf(parts[at].time), minutesOf(parts[at].until)];
  const own =
    from !== null && to !== null && new Date(begin.getTime() + (((to - from + 1440) % 1440) * HOUR) / 60);
  const date = addDays(event.event_date ?? '', (Number(parts[at].day) || 1) - 1);
  const close = eventEnd({ event_date: date, event_time: event.event_time, end_time: event.end_time });
  const next = begins.filter((_, other) => !isApart(parts[at], parts[other]));
  const ends = [...(own ? [own] : next), close, eventEnd(event)].flatMap((one) =>
    one && one > begin ? [one.getTime()] : [],
  );
  const end = ends.length ? Math.min(...ends) : begin.getTime() + HOUR;
  return end > now.getTime() ? 'now' : 'over';
}

/** What the team says is on holds over the clock, at its stage. */
function statesOf(event: Programme, parts: Part[], now: Date): ProgrammeSlot['state'][] {
  if ((eventStart(event) ?? now) > now) return parts.map(() => 'later');
  const begins = parts.map((part) => beginOf(event, part, Number(part.day) || 1));
  const isOver = (eventEnd(event) ?? now) < now;
  return parts.map((part, at) => {
    const state = stateOf(event, parts, begins, at, now);
    const [said] = parts
      .filter((one) => one.saidAt && !isOver && !isApart(part, one))
      .sort((a, b) => Date.parse(b.saidAt ?? '') - Date.parse(a.saidAt ?? ''));
    if (said === part) return 'now';
    if (!said || state !== 'now') return state;
    return at < parts.indexOf(said) ? 'over' : 'later';
  });
}

/** The programme by days, as it stands at this moment. */
export function programmeOf(
  event: Programme,
  now: Date,
  bill?: Parameters<typeof partsOf>[1],
): ProgrammeDay[] {
  const parts = partsOf(event, bill, now);
  const states = statesOf(event, parts, now);
  const slots = parts.map(
    (part, at): ProgrammeSlot => ({
      ...part,
      day: part.isAnyDay ? 0 : Number(part.day) || 1,
      state: states[at],
    }),
  );
  return [...new Set(slots.map(({ day }) => day))]
    .sort((a, b) => a - b)
    .map((day) => ({
      day,
      date: event.event_date && day ? dateText(addDays(event.event_date, day - 1)) : '',
      slots: slots.filter((slot) => slot.day === day),
    }));
}

export const lastsDays = (event: Programme, days: readonly ProgrammeDay[]) =>
  days.length > 1 || (!!event.end_date && event.end_date !== event.event_date);
