import {
  DAY_MS,
  type EventTimes,
  eventEnd,
  eventStart,
  formatTimeOfDay,
  localDay,
} from '../../../core/time/time';

const NOON_MINUTES = 12 * 60;
/**
 * Latest time that belongs to the previous night, for events that last several days or have no clear end.
 * Later times belong to the morning programme.
 */
const EARLY_MORNING_MINUTES = 6 * 60;
/** Time before the official start at which the programme can begin. */
const SETUP_MINUTES = 2 * 60;

/** Parses "20:00", "9:30", "22h15" or "8 pm" into minutes since midnight; null if it isn't a time. */
export function parseTimeToMinutes(text: string | null | undefined) {
  const [, hours, minutes = '0', amOrPm] =
    /^\s*(\d{1,2})(?:\s*[:.hH]\s*(\d\d))?\s*(?:h\b)?\s*([ap]m)?/i.exec(text ?? '') ?? [];
  if (!hours || Number(hours) > 24 || Number(minutes) > 59) return null;
  const hour = amOrPm ? (Number(hours) % 12) + (amOrPm.toLowerCase() === 'pm' ? 12 : 0) : Number(hours) % 24;
  return hour * 60 + Number(minutes);
}

/**
 * Returns the minute of the day until which times belong to the previous night; 0 if the event ends by
 * midnight.
 */
function nightEndMinutes(event: EventTimes) {
  const [start, end] = [eventStart(event), eventEnd(event)];
  if (!start || !end) return 0;
  const isMorning = formatTimeOfDay(start) < '12:00';
  const endsToday = localDay(end.getTime() - 1) === localDay(start);
  // A party that starts in the afternoon without an end time may run past midnight.
  if (endsToday && (isMorning || event.end_time)) return 0;
  const isOneNight =
    !endsToday && end.getTime() - start.getTime() <= DAY_MS && (event.event_time || event.date_time);
  const latest = isOneNight ? NOON_MINUTES : EARLY_MORNING_MINUTES;
  const startMinutes = parseTimeToMinutes(formatTimeOfDay(start)) ?? 0;
  const doors = Math.max(0, startMinutes - SETUP_MINUTES);
  return isMorning ? Math.min(latest, doors) : latest;
}

/** Returns whether a programme time is after midnight. */
export function isAfterMidnight(event: EventTimes, time: string | null | undefined) {
  const minutes = parseTimeToMinutes(time);
  return minutes !== null && minutes < nightEndMinutes(event);
}

interface PlayTime {
  time: string | null | undefined;
  /** For events with several days. */
  day?: string | null;
}

/**
 * Sorts a programme by time. At events that run past midnight, the 02:00 set follows the 22:00 one. Entries
 * without a time come first; ties keep their order.
 */
export function sortByPlayTime<T>(event: EventTimes, rows: readonly T[], timeOf: (row: T) => PlayTime): T[] {
  const until = nightEndMinutes(event);
  const placed = rows.map((row) => {
    const { time, day } = timeOf(row);
    const minutes = parseTimeToMinutes(time);
    const sortMinutes = minutes === null ? -1 : minutes < until ? minutes + 24 * 60 : minutes;
    return { row, day: day ?? '', place: sortMinutes };
  });
  return placed.sort((a, b) => a.day.localeCompare(b.day) || a.place - b.place).map(({ row }) => row);
}

/** Sorts the acts of an event by time. */
export const sortActs = <A extends { set_start: string | null; set_date: string | null }>(
  event: EventTimes,
  acts: readonly A[],
) => sortByPlayTime(event, acts, ({ set_start, set_date }) => ({ time: set_start, day: set_date }));
