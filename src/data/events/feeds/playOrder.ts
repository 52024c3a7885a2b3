import {
  clockText,
  DAY,
  type EventTimes,
  eventEnd,
  eventStart,
  HOUR,
  localDay,
} from '../../../core/time/time';

const NOON = 12 * 60;
/** An event that names no hour may be a market as well as a party, and a festival has mornings of its own. */
const SMALL_HOURS = 6 * 60;
/** What is set up, and whoever comes first, is there that long before the start. */
const AHEAD_MS = 2 * HOUR;

/** "20:00", "9:30", "22h15" or "8 pm" as minutes of the day; null for what is no time. */
export function minutesOf(typed: string | null | undefined) {
  const [, hours, minutes = '0', half] =
    /^\s*(\d{1,2})(?:\s*[:.hH]\s*(\d\d))?\s*(?:h\b)?\s*([ap]m)?/i.exec(typed ?? '') ?? [];
  if (!hours || Number(hours) > 24 || Number(minutes) > 59) return null;
  const hour = half ? (Number(hours) % 12) + (half.toLowerCase() === 'pm' ? 12 : 0) : Number(hours) % 24;
  return hour * 60 + Number(minutes);
}

/** Until when a time belongs to the night before; 0 for an event that ends by midnight. */
function nightUntil(event: EventTimes) {
  const [start, end] = [eventStart(event), eventEnd(event)];
  if (!start || !end) return 0;
  const isMorning = clockText(start) < '12:00';
  const endsToday = localDay(end.getTime() - 1) === localDay(start);
  // A party since two that names no end may go on.
  if (endsToday && (isMorning || event.end_time)) return 0;
  const isOneNight =
    !endsToday && end.getTime() - start.getTime() <= DAY && (event.event_time || event.date_time);
  const latest = isOneNight ? NOON : SMALL_HOURS;
  const doors = minutesOf(clockText(start.getTime() - AHEAD_MS)) ?? 0;
  return isMorning ? Math.min(latest, doors) : latest;
}

/** Whether what stands in the programme at this time is played after midnight. */
export function isAfterMidnight(event: EventTimes, time: string | null | undefined) {
  const minutes = minutesOf(time);
  return minutes !== null && minutes < nightUntil(event);
}

interface Timed {
  time: string | null | undefined;
  /** Where days are told apart. */
  day?: string | null;
}

/**
 * What happens at an event in the order in which it does: in one that runs past midnight the 02:00 set follows the
 * 22:00 one. What has no time stands first, and equals stay as they were.
 */
export function inPlayOrder<T>(event: EventTimes, rows: readonly T[], timeOf: (row: T) => Timed): T[] {
  const until = nightUntil(event);
  const placed = rows.map((row) => {
    const { time, day } = timeOf(row);
    const minutes = minutesOf(time);
    const place = minutes === null ? -1 : minutes < until ? minutes + 24 * 60 : minutes;
    return { row, day: day ?? '', place };
  });
  return placed.sort((a, b) => a.day.localeCompare(b.day) || a.place - b.place).map(({ row }) => row);
}

/** The acts of an event as they are played. */
export const linedUp = <A extends { set_start: string | null; set_date: string | null }>(
  event: EventTimes,
  acts: readonly A[],
) => inPlayOrder(event, acts, ({ set_start, set_date }) => ({ time: set_start, day: set_date }));
