import { eventEnd, eventStart, HOUR } from '../core/time/time';
import type { Event } from '../data/records';
import type { EventSection } from '../shell/slots';
import { usualEnd } from './next/usualEnd';

/** Where people buy from stalls, */
const VENDOR_CATEGORIES = [
  'food',
  'market',
  'pop-up',
  'expo',
  'fair',
  'festival',
  'foodfestival',
  'braai',
  'wine-tasting',
  'camping',
  'wedding',
  'birthday',
];
/** and where teams are judged. */
const LEADERBOARD_CATEGORIES = ['hackathon', 'competition', 'dance', 'talent', 'gaming', 'esports'];

type Categorised = Partial<Pick<Event, 'category' | 'categories'>>;

/** "festival_music" is a festival too. */
const isAmong = (listed: string[]) => (event: Categorised) =>
  [event.category, ...(event.categories ?? [])].some((category) => {
    const key = (category ?? '').toLowerCase().replaceAll('_', '-');
    return listed.some((one) => key === one || key.startsWith(`${one}-`));
  });

export const hasStalls = isAmong(VENDOR_CATEGORIES);
export const hasTeams = isAmong(LEADERBOARD_CATEGORIES);

/** Who leaves last still looks for the car. */
const HOURS_HOME = 6;
/** As long after the end as another party may start, and last. */
const HOURS_ON = 8;

/** Lifts are there until everybody is home again, also from a night that was called off. */
export function takesRiders(event: Event, now = Date.now()) {
  const end = eventEnd(event);
  // From a camp site they drive on the morning after.
  const isFestival = Number(end) - Number(eventStart(event)) > 18 * HOUR;
  return !end || end.getTime() + (isFestival ? 24 : HOURS_HOME) * HOUR > now;
}

/** From the start on people wonder where to go next, and whoever is there already does too. */
export function asksForMore({ event, hasStarted, isHere }: EventSection, now = Date.now()) {
  const end = usualEnd(event);
  return !!event.city && (hasStarted || isHere) && !!end && now < end.getTime() + HOURS_ON * HOUR;
}
