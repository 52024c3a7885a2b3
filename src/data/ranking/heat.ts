import { type EventTimes, eventStart, HOUR_MS, likelyEnd } from '../../core/time/time';
import { LONG_EVENT_MS } from '../events/eventHours';

interface HeatEvent extends EventTimes {
  here_count?: number | null;
  touchdown_count?: number | null;
  vibe_count?: number | null;
  going?: number | null;
}

const count = (value: unknown) => Number(value) || 0;
/** Returns the number of people who are there now, without those who have left. */
export const countPeopleThere = ({ here_count, touchdown_count }: HeatEvent) =>
  Number(here_count ?? touchdown_count ?? 0);

/** Hours after which an event without an end time is considered over. */
const DEFAULT_DURATION_HOURS = 8;

/** Returns a bonus for running and imminent events; minus infinity for events that are over. */
function timeBonus(event: HeatEvent, now: number) {
  const start = event.event_date ? eventStart(event) : null;
  if (!start) return 0;
  const hours = (start.getTime() - now) / HOUR_MS;
  if (hours <= -DEFAULT_DURATION_HOURS) {
    const end = likelyEnd(event, DEFAULT_DURATION_HOURS);
    if (!end || end.getTime() <= now) return Number.NEGATIVE_INFINITY;
    // Exhibitions that last for weeks would otherwise always rank first.
    return end.getTime() - start.getTime() > LONG_EVENT_MS ? 0 : 40;
  }
  if (hours <= 0) return 40;
  if (hours <= 6) return 30;
  if (hours <= 24) return 15;
  return hours <= 72 ? 6 : 0;
}

/** Returns the current popularity, based on people there, likes, RSVPs and start time. */
export function heatScore(event: HeatEvent | null | undefined, now = Date.now()): number {
  if (!event) return 0;
  const engagement = Math.max(0, count(event.vibe_count) + count(event.going));
  return countPeopleThere(event) * 10 + Math.log(1 + engagement) * 8 + timeBonus(event, now);
}

/** Returns the badge of an event card. `live` is true if it shows the people who are there. */
export function heatLabel(event: HeatEvent | null | undefined): { text: string; live: boolean } | null {
  if (!event) return null;
  const here = countPeopleThere(event);
  const going = count(event.going);
  if (here > 0) return { text: `${here} here now`, live: true };
  if (going >= 20) return { text: 'Filling fast', live: false };
  return going >= 8 ? { text: 'Catching on', live: false } : null;
}

/** Sorts events by heat and removes those that are over. */
export function rankByHeat<T extends HeatEvent>(events: T[] = [], now = Date.now()): T[] {
  if (!Array.isArray(events)) return [];
  return events
    .map((event) => ({ event, heat: heatScore(event, now) }))
    .filter(({ heat }) => heat > -100)
    .sort((a, b) => b.heat - a.heat)
    .map(({ event }) => event);
}
