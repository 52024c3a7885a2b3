import { MONTHS, weekdayName } from '../../core/time/dates';
import { addDays, eventEnd, eventStart, HOUR_MS, instantAt } from '../../core/time/time';
import { isAfterMidnight, parseTimeToMinutes } from '../../data/events/feeds/playOrder';
import { type ProgrammeEvent, type ProgrammePart, programmePartsOf } from './programmeParts';

/** Before this hour, the previous night continues. */
const NIGHT_END_TIME = '06:00';

export interface ProgrammeSlot extends ProgrammePart {
  /** 0 if unknown. */
  day: number;
  state: 'later' | 'now' | 'over';
}

export interface ProgrammeDay {
  day: number;
  /** Empty if the event has no date. */
  date: string;
  slots: ProgrammeSlot[];
}

/** Returns e.g. "Fri, Dec 18". */
function shortDateText(day: string) {
  const [, month, date] = day.slice(0, 10).split('-').map(Number);
  return instantAt(day) ? `${weekdayName(day).slice(0, 3)}, ${MONTHS[month - 1].slice(0, 3)} ${date}` : '';
}

const normalizeClock = (time: string | null | undefined) => {
  const minutes = parseTimeToMinutes(time);
  return minutes === null ? '' : new Date(minutes * 60_000).toISOString().slice(11, 16);
};

/** Returns the start of a part. In a night's programme, times after midnight belong to the next day. */
function partStartOf(event: ProgrammeEvent, { isAnyDay, time }: ProgrammePart, day: number) {
  const clock = normalizeClock(time);
  if (!event.event_date || !clock || isAnyDay) return null;
  const isNextDay =
    isAfterMidnight(event, time) || (clock < NIGHT_END_TIME && clock < (event.event_time ?? ''));
  const start = instantAt(addDays(event.event_date, day - 1 + Number(isNextDay)), clock);
  // For a party until Saturday morning, 01:00 on day 2 is already Saturday.
  const isAfterEnd = isNextDay && day > 1 && start && start >= (eventEnd(event) ?? start);
  return isAfterEnd ? instantAt(addDays(event.event_date, day - 1), clock) : start;
}

/** Returns whether two parts are on different stages, so that they can run at the same time. */
const isOtherStage = (a: ProgrammePart, b: ProgrammePart) => !!a.place && !!b.place && a.place !== b.place;

/**
 * Returns whether a part is upcoming, running or over. It ends at the first of:
 * - its own end time, or else the start of the next part
 * - closing time of its day
 * - the end of the event
 */
function partStateOf(
  event: ProgrammeEvent,
  parts: ProgrammePart[],
  starts: (Date | null)[],
  index: number,
  now: Date,
) {
  const start = starts[index];
  if (!start || start > now) return 'later';
  const [from, to] = [parseTimeToMinutes(parts[index].time), parseTimeToMinutes(parts[index].until)];
  const ownEnd =
    from !== null && to !== null && new Date(start.getTime() + (((to - from + 1440) % 1440) * HOUR_MS) / 60);
  const date = addDays(event.event_date ?? '', (Number(parts[index].day) || 1) - 1);
  const close = eventEnd({ event_date: date, event_time: event.event_time, end_time: event.end_time });
  const next = starts.filter((_, otherIndex) => !isOtherStage(parts[index], parts[otherIndex]));
  const possibleEnds = [...(ownEnd ? [ownEnd] : next), close, eventEnd(event)].flatMap((possibleEnd) =>
    possibleEnd && possibleEnd > start ? [possibleEnd.getTime()] : [],
  );
  const end = possibleEnds.length ? Math.min(...possibleEnds) : start.getTime() + HOUR_MS;
  return end > now.getTime() ? 'now' : 'over';
}

/** Returns the state of each part. The team's live status overrides the clock on the same stage. */
function partStatesOf(event: ProgrammeEvent, parts: ProgrammePart[], now: Date): ProgrammeSlot['state'][] {
  if ((eventStart(event) ?? now) > now) return parts.map(() => 'later');
  const starts = parts.map((part) => partStartOf(event, part, Number(part.day) || 1));
  const isOver = (eventEnd(event) ?? now) < now;
  return parts.map((part, index) => {
    const state = partStateOf(event, parts, starts, index, now);
    const [livePart] = parts
      .filter((otherPart) => otherPart.markedLiveAt && !isOver && !isOtherStage(part, otherPart))
      .sort((a, b) => Date.parse(b.markedLiveAt ?? '') - Date.parse(a.markedLiveAt ?? ''));
    if (livePart === part) return 'now';
    if (!livePart || state !== 'now') return state;
    return index < parts.indexOf(livePart) ? 'over' : 'later';
  });
}

/** Returns the programme by day, with the current state of each slot. */
export function programmeDaysOf(
  event: ProgrammeEvent,
  now: Date,
  programme?: Parameters<typeof programmePartsOf>[1],
): ProgrammeDay[] {
  const parts = programmePartsOf(event, programme, now);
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
