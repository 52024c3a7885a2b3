import { MONTHS, weekdayName } from '../../core/time/dates';
import { addDays, eventEnd, eventStart, HOUR_MS, instantAt } from '../../core/time/time';
import { isAfterMidnight, parseMinutes } from '../../data/events/feeds/playOrder';
import { type ProgrammeEvent, type ProgrammePart, programmePartsOf } from './programmeParts';

/** Before this hour a night goes on that began the day before. */
const NIGHT_END_TIME = '06:00';

export interface ProgrammeSlot extends ProgrammePart {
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
function shortDateText(day: string) {
  const [, month, date] = day.slice(0, 10).split('-').map(Number);
  return instantAt(day) ? `${weekdayName(day).slice(0, 3)}, ${MONTHS[month - 1].slice(0, 3)} ${date}` : '';
}

const normalizeClock = (time: string | null | undefined) => {
  const minutes = parseMinutes(time);
  return minutes === null ? '' : new Date(minutes * 60_000).toISOString().slice(11, 16);
};

/** What stands after midnight in a night's programme is on the next day. */
function partStartOf(event: ProgrammeEvent, { isAnyDay, time }: ProgrammePart, day: number) {
  const clock = normalizeClock(time);
  if (!event.event_date || !clock || isAnyDay) return null;
  const isNextDay =
    isAfterMidnight(event, time) || (clock < NIGHT_END_TIME && clock < (event.event_time ?? ''));
  const start = instantAt(addDays(event.event_date, day - 1 + Number(isNextDay)), clock);
  // Of a party until Saturday morning, 01:00 on the second day is Saturday's already.
  const isTooLate = isNextDay && day > 1 && start && start >= (eventEnd(event) ?? start);
  return isTooLate ? instantAt(addDays(event.event_date, day - 1), clock) : start;
}

/** What is on at different stages doesn't end each other. */
const isOtherStage = (a: ProgrammePart, b: ProgrammePart) => !!a.place && !!b.place && a.place !== b.place;

/**
 * Each lasts until its own end, else until the next one begins, the last of a day until the doors close, and none longer
 * than the event.
 */
function partStateOf(
  event: ProgrammeEvent,
  parts: ProgrammePart[],
  starts: (Date | null)[],
  at: number,
  now: Date,
) {
  const start = starts[at];
  if (!start || start > now) return 'later';
  const [from, to] = [parseMinutes(parts[at].time), parseMinutes(parts[at].until)];
  const ownEnd =
    from !== null && to !== null && new Date(start.getTime() + (((to - from + 1440) % 1440) * HOUR_MS) / 60);
  const date = addDays(event.event_date ?? '', (Number(parts[at].day) || 1) - 1);
  const close = eventEnd({ event_date: date, event_time: event.event_time, end_time: event.end_time });
  const next = starts.filter((_, otherIndex) => !isOtherStage(parts[at], parts[otherIndex]));
  const possibleEnds = [...(ownEnd ? [ownEnd] : next), close, eventEnd(event)].flatMap((possibleEnd) =>
    possibleEnd && possibleEnd > start ? [possibleEnd.getTime()] : [],
  );
  const end = possibleEnds.length ? Math.min(...possibleEnds) : start.getTime() + HOUR_MS;
  return end > now.getTime() ? 'now' : 'over';
}

/** What the team says is on holds over the clock, at its stage. */
function partStatesOf(event: ProgrammeEvent, parts: ProgrammePart[], now: Date): ProgrammeSlot['state'][] {
  if ((eventStart(event) ?? now) > now) return parts.map(() => 'later');
  const starts = parts.map((part) => partStartOf(event, part, Number(part.day) || 1));
  const isOver = (eventEnd(event) ?? now) < now;
  return parts.map((part, index) => {
    const state = partStateOf(event, parts, starts, index, now);
    const [markedPart] = parts
      .filter((otherPart) => otherPart.markedLiveAt && !isOver && !isOtherStage(part, otherPart))
      .sort((a, b) => Date.parse(b.markedLiveAt ?? '') - Date.parse(a.markedLiveAt ?? ''));
    if (markedPart === part) return 'now';
    if (!markedPart || state !== 'now') return state;
    return index < parts.indexOf(markedPart) ? 'over' : 'later';
  });
}

/** The programme by days, as it stands at this moment. */
export function programmeDaysOf(
  event: ProgrammeEvent,
  now: Date,
  bill?: Parameters<typeof programmePartsOf>[1],
): ProgrammeDay[] {
  const parts = programmePartsOf(event, bill, now);
  const states = partStatesOf(event, parts, now);
  const slots = parts.map(
    (part, index): ProgrammeSlot => ({
      ...part,
      day: part.isAnyDay ? 0 : Number(part.day) || 1,
      state: states[index],
    }),
  );
  return [...new Set(slots.map(({ day }) => day))]
    .sort((a, b) => a - b)
    .map((day) => ({
      day,
      date: event.event_date && day ? shortDateText(addDays(event.event_date, day - 1)) : '',
      slots: slots.filter((slot) => slot.day === day),
    }));
}

export const isMultiDay = (event: ProgrammeEvent, days: readonly ProgrammeDay[]) =>
  days.length > 1 || (!!event.end_date && event.end_date !== event.event_date);
