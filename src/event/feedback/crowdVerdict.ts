import { localDay } from '../../core/time/time';
import { isOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { isEventUnavailable } from '../../eventkit/eventAvailability';

export const CROWD_LEVELS = [
  { value: 1, label: 'Chilled', color: '#38bdf8', emoji: '😌' },
  { value: 2, label: 'Busy', color: '#fbbf24', emoji: '🔥' },
  { value: 3, label: 'Packed', color: '#ef4444', emoji: '🤯' },
];

/** Summarizes all votes. `fill` is the share of the bar, from 0 to 1. */
export function crowdVerdictOf(totals: Record<number, number>) {
  const votes = CROWD_LEVELS.map(({ value }) => totals[value] ?? 0);
  const voters = votes.reduce((sum, total) => sum + total, 0);
  if (!voters) return { voters, level: null, fill: 0 };
  const average = votes.reduce((sum, total, index) => sum + total * CROWD_LEVELS[index].value, 0) / voters;
  return { voters, level: CROWD_LEVELS[Math.round(average) - 1], fill: Math.max(0.08, (average - 1) / 2) };
}

/** Returns whether people can vote: from the event's first day until it is over, unless it is cancelled. */
export const isCrowdMeterOpen = (event: Event, hasStarted: boolean, now: Date) =>
  !isEventUnavailable(event) && !isOver(event, now) && (event.event_date === localDay(now) || hasStarted);
