export const DEFAULT_EVENT_TIME = '20:00';
const DEFAULT_EVENT_HOURS = 4;
export const HOUR = 3_600_000;
export const DAY = 24 * HOUR;

/** The fields of an event that say when it is. */
export interface EventTimes {
  event_date?: string | null;
  event_time?: string | null;
  end_date?: string | null;
  end_time?: string | null;
  date_time?: string | null;
  date?: string | null;
}

type Moment = Date | string | number;

const two = (value: number) => String(value).padStart(2, '0');

/** The calendar day here, "YYYY-MM-DD". */
export function localDay(moment: Moment = new Date()) {
  const date = new Date(moment);
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

/** The calendar day in UTC, "YYYY-MM-DD". */
export const utcDay = (moment: Moment = new Date()) => new Date(moment).toISOString().slice(0, 10);

/** The local moment of a day ("YYYY-MM-DD") and a time ("HH:MM"); null when either cannot be read. */
export function localMoment(day: string, time = '00:00'): Date | null {
  const date = /^(\d{4})-(\d\d)-(\d\d)/.exec(day.trim());
  const clock = /^(\d{1,2}):(\d\d)/.exec(time.trim());
  if (!date || !clock) return null;
  const [year, month, dayOfMonth] = date.slice(1).map(Number);
  const [hours, minutes] = clock.slice(1).map(Number);
  const moment = new Date(year, month - 1, dayOfMonth, hours, minutes);
  return month < 1 ||
    month > 12 ||
    hours > 24 ||
    minutes > 59 ||
    new Date(year, month - 1, dayOfMonth).getDate() !== dayOfMonth
    ? null
    : moment;
}

/** A day some days later (or earlier), "YYYY-MM-DD". */
export function addDays(day: string, days: number) {
  const date = localMoment(day);
  if (!date) return day;
  date.setDate(date.getDate() + days);
  return localDay(date);
}

const readable = (text: string) => {
  const date = /^\d{4}-\d\d-\d\d$/.test(text) ? localMoment(text) : new Date(text);
  return date && !Number.isNaN(date.getTime()) ? date : null;
};

/** When an event starts; 20:00 when it names no time, null when it names no day. */
export function eventStart(event: EventTimes | null | undefined): Date | null {
  if (!event) return null;
  if (event.date_time) return readable(event.date_time);
  if (event.event_date) return localMoment(event.event_date, event.event_time || DEFAULT_EVENT_TIME);
  return event.date ? readable(event.date) : null;
}

/** When an event ends; an end time that is not after the start belongs to the next day. */
export function eventEnd(
  event: EventTimes | null | undefined,
  defaultHours = DEFAULT_EVENT_HOURS,
): Date | null {
  const start = eventStart(event);
  if (!event || !start) return null;
  const usual = new Date(start.getTime() + defaultHours * HOUR);
  if (!event.end_date && !event.end_time) return usual;
  const end = localMoment(event.end_date || localDay(start), event.end_time || '23:59');
  if (!end) return usual;
  if (end <= start) end.setDate(end.getDate() + 1);
  return end > start ? end : usual;
}
