import type { Event } from '../data/records';

/** What says when an event is. */
export const TIMES = ['event_date', 'event_time', 'end_date', 'end_time'] as const;
const WHEN_AND_WHERE = [...TIMES, 'lat', 'lon'] as const;

/** Whether an event was put to another time or place; a column that either row lacks says nothing. */
export const hasMoved = (before: Partial<Event>, now: Partial<Event>) =>
  WHEN_AND_WHERE.some(
    (name) =>
      before[name] !== undefined && now[name] !== undefined && String(before[name]) !== String(now[name]),
  );
