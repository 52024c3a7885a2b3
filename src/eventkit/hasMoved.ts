import type { Event } from '../data/records';

/** What says when an event is. */
export const TIMES = ['event_date', 'event_time', 'end_date', 'end_time'] as const;

/** Whether an event was put to another time; a column that either row lacks says nothing. */
export const hasMoved = (before: Partial<Event>, now: Partial<Event>) =>
  TIMES.some((name) => before[name] !== undefined && now[name] !== undefined && before[name] !== now[name]);
