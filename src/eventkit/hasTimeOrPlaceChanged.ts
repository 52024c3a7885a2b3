import type { Event } from '../data/records';

/** What says when an event is. */
export const TIME_FIELDS = ['event_date', 'event_time', 'end_date', 'end_time'] as const;
const TIME_AND_PLACE_FIELDS = [...TIME_FIELDS, 'lat', 'lon'] as const;

/** Whether an event was put to another time or place; a column that either row lacks says nothing. */
export const hasTimeOrPlaceChanged = (before: Partial<Event>, now: Partial<Event>) =>
  TIME_AND_PLACE_FIELDS.some(
    (name) =>
      before[name] !== undefined && now[name] !== undefined && String(before[name]) !== String(now[name]),
  );
