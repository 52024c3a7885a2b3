/*
 * Turns hidden events into one sentence. They are narrowed by day and distance first, then to
 * tonight's if there are any, and count, verb and limit all describe that final set.
 */
import { isAround, type Spot } from '../core/geo';
import { addDays, localDay } from '../core/time/time';
import type { Event } from '../data/records';

const ADULT = 18;
const DAYS = 7;

/** Returns what the feed says of nearby events that an unknown age hides: tonight's, else this week's; null for none. */
export function hiddenSoonText(hidden: readonly Event[], near: Spot | null, now: Date): string | null {
  const today = localDay(now);
  const dayOf = ({ event_date }: Event) => event_date?.slice(0, 10) ?? '';
  // Days compare as YYYY-MM-DD text. The end is exclusive: from 14 March, the 20th is in and the
  // 21st is out.
  const soon = hidden.filter(
    (event) => dayOf(event) < addDays(today, DAYS) && (!near || isAround(near, event)),
  );
  const tonight = soon.filter((event) => dayOf(event) <= today);
  const events = tonight.length ? tonight : soon;
  if (!events.length) return null;
  const isOne = events.length === 1;
  const count = isOne ? '1 event' : `${events.length} events`;
  const when = tonight.length ? 'tonight' : 'this week';
  // A single event with another minimum age changes the wording for all.
  const limit = events.every(({ min_age }) => min_age === ADULT)
    ? `${isOne ? 'is' : 'are'} 18+`
    : `${isOne ? 'has' : 'have'} an age limit`;
  return [count, near && 'near you', when, limit].filter(Boolean).join(' ');
}
