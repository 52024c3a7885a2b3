export const DEFAULT_EVENT_TIME = '20:00';
const DEFAULT_DURATION_HOURS = 4;
export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;

export interface EventTimes {
  event_date?: string | null;
  event_time?: string | null;
  end_date?: string | null;
  end_time?: string | null;
  date_time?: string | null;
  date?: string | null;
}

type Instant = Date | string | number;

/**
 * Offset of South Africa, where all events take place, whatever zone the device is in. There is no daylight
 * saving time.
 */
export const UTC_OFFSET_MS = 2 * HOUR_MS;

/** Shifts an instant so that the `getUTC…` methods return South African time. */
export const toLocalClock = (instant: Instant = new Date()) =>
  new Date(new Date(instant).getTime() + UTC_OFFSET_MS);

/** Returns the calendar day in South Africa, "YYYY-MM-DD". */
export const localDay = (instant: Instant = new Date()) => utcDay(toLocalClock(instant));

/** Returns the day to which a night belongs: until 5 am, the day on which it began. */
export const dayOfNight = (instant: Instant = new Date()) =>
  localDay(new Date(instant).getTime() - 5 * HOUR_MS);

/** Returns the calendar day in UTC, "YYYY-MM-DD". */
export const utcDay = (instant: Instant = new Date()) => new Date(instant).toISOString().slice(0, 10);

/**
 * Returns the instant of a day ("YYYY-MM-DD") and time ("HH:MM") in South Africa; null if one of them is
 * invalid.
 */
export function instantAt(day: string, time = '00:00'): Date | null {
  const date = /^\d{4}-\d\d-\d\d/.exec(day.trim());
  const clock = /^(\d{1,2}):(\d\d)/.exec(time.trim());
  if (!date || !clock) return null;
  const midnight = Date.parse(`${date[0]}T00:00Z`);
  const [hours, minutes] = clock.slice(1).map(Number);
  // Some JavaScript engines turn 30 February into a day in March.
  if (Number.isNaN(midnight) || utcDay(midnight) !== date[0] || hours > 24 || minutes > 59) return null;
  return new Date(midnight + hours * HOUR_MS + minutes * 60_000 - UTC_OFFSET_MS);
}

/** Returns the day a number of days later (or earlier), "YYYY-MM-DD". */
export function addDays(day: string, days: number) {
  const start = instantAt(day);
  return start ? localDay(start.getTime() + days * DAY_MS) : day;
}

/** Returns the weekday as a number, 0 for Sunday; NaN for an invalid date. */
export const weekdayOf = (day: string) => toLocalClock(instantAt(day) ?? Number.NaN).getUTCDay();

/** Formats a day with `Intl`; empty for an invalid date. */
export function formatDay(day: string, format: Intl.DateTimeFormatOptions, locale = 'en-ZA') {
  const start = instantAt(day);
  return start ? toLocalClock(start).toLocaleDateString(locale, { ...format, timeZone: 'UTC' }) : '';
}

/** Returns the time of day in South Africa, "19:30". */
export const formatTimeOfDay = (instant: Instant) => toLocalClock(instant).toISOString().slice(11, 16);

const padTwo = (value: number | null) => String(value ?? 0).padStart(2, '0');

/** Returns a time of day as it is stored: "09:05". */
export const formatClock = (hour: number | null, minute: number | null) =>
  `${padTwo(hour)}:${padTwo(minute)}`;

/** Converts a day to midnight in the device's own time zone, for date pickers. */
export const toDeviceDate = (day: string) =>
  instantAt(day) ? new Date(`${day.trim().slice(0, 10)}T00:00`) : null;
export const fromDeviceDate = (date: Date) =>
  utcDay(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()));

const parseInstant = (text: string) => {
  const date = /^\d{4}-\d\d-\d\d$/.test(text) ? instantAt(text) : new Date(text);
  return date && !Number.isNaN(date.getTime()) ? date : null;
};

/** Returns the start of an event: 20:00 if it has no time, null if it has no date. */
export function eventStart(event: EventTimes | null | undefined): Date | null {
  if (!event) return null;
  if (event.date_time) return parseInstant(event.date_time);
  if (event.event_date) return instantAt(event.event_date, event.event_time || DEFAULT_EVENT_TIME);
  return event.date ? parseInstant(event.date) : null;
}

/**
 * Events without an end last until `NIGHT_UNTIL` if they start at this time or later, else until midnight.
 */
const NIGHT_FROM = '18:00';
const NIGHT_UNTIL = '04:00';

const laterDay = (a: string, b: string | null | undefined) => (b && b > a ? b : a);

/** Returns when RSVPs and check-ins close. Must match `app.event_end` in the database. */
export function eventEnd(event: EventTimes | null | undefined): Date | null {
  const start = eventStart(event);
  if (!event || !start) return null;
  const first = localDay(start);
  const last = laterDay(first, event.end_date?.slice(0, 10));
  const end = event.end_time ? instantAt(last, event.end_time) : null;
  // An end before the start is on the next day.
  if (end) return end > start ? end : new Date(end.getTime() + DAY_MS);
  return formatTimeOfDay(start) >= NIGHT_FROM
    ? instantAt(addDays(last, 1), NIGHT_UNTIL)
    : instantAt(last, '24:00');
}

/**
 * Returns the probable end of an event, for lists of what is on now. A daytime event without an end lasts a
 * few hours.
 */
export function likelyEnd(event: EventTimes | null | undefined, hours = DEFAULT_DURATION_HOURS): Date | null {
  const [start, end] = [eventStart(event), eventEnd(event)];
  if (!start || event?.end_date || event?.end_time || formatTimeOfDay(start) >= NIGHT_FROM) return end;
  return new Date(start.getTime() + hours * HOUR_MS);
}
