import type { Event } from '../data/records';

/** Columns with an event's date and time. */
export const EVENT_TIME_FIELDS = ['event_date', 'event_time', 'end_date', 'end_time'] as const;
const TIME_AND_PLACE_FIELDS = [...EVENT_TIME_FIELDS, 'lat', 'lon'] as const;

/**
 * Returns whether the time or location of an event has changed. Ignores columns that are missing in either
 * row.
 */
export const hasTimeOrPlaceChanged = (before: Partial<Event>, now: Partial<Event>) =>
  TIME_AND_PLACE_FIELDS.some(
    (name) =>
      before[name] !== undefined && now[name] !== undefined && String(before[name]) !== String(now[name]),
  );
