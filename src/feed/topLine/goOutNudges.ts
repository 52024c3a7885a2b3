import { storage } from '../../core/store/storage';
import { HOUR_MS, toLocalClock } from '../../core/time/time';
import type { Event } from '../../data/records';
import { GO_OUT_NUDGES, type Nudge, type NudgeCategory } from './nudges';

const STORAGE_KEY = 'zuzez_nudge_state';
const MIN_NUDGE_INTERVAL_MS = 4 * HOUR_MS;
const MAX_RECENT_NUDGES = 15;
const MAX_TRIES = 10;
const LATE_DAY_OF_MONTH = 20;
const MAX_TITLE_LENGTH = 30;

type NudgeValues = Partial<Record<string, string | number | null>>;

interface NudgeState {
  lastShown?: number;
  /** Ids of the last nudges, the latest first. */
  recent?: number[];
}

/** Fills the placeholders of a nudge. Returns null if a value is missing. */
export function fillNudge(nudge: Nudge, values: NudgeValues): Nudge | null {
  if (nudge.needs.some((name) => (values[name] ?? '') === '')) return null;
  return { ...nudge, body: nudge.body.replace(/\{(\w+)\}/g, (_, name) => String(values[name] ?? '')) };
}

interface NudgeSituation {
  hostedThisMonth?: boolean;
  nearbyCount?: number;
  isWeekend?: boolean;
  dayOfMonth?: number;
  recentIds?: ReadonlySet<number>;
  data?: NudgeValues;
}

const pickRandom = <T>(all: readonly T[]): T | null => all[Math.floor(Math.random() * all.length)] ?? null;

/** Picks a random nudge that suits the situation. */
export function pickNudge({
  hostedThisMonth = true,
  nearbyCount = 0,
  isWeekend = false,
  dayOfMonth = 1,
  recentIds = new Set(),
  data = {},
}: NudgeSituation): Nudge | null {
  const hostWeight = dayOfMonth >= LATE_DAY_OF_MONTH ? 6 : 3;
  const weights: Record<NudgeCategory, number> = {
    host: hostedThisMonth ? 1 : hostWeight,
    discover: nearbyCount ? 5 : 0,
    network: 2,
    go_out: 3,
    crew: 2,
    identity: 1,
    special: isWeekend ? 4 : 1,
  };
  const candidates = GO_OUT_NUDGES.flatMap((nudge) => {
    const filledNudge = recentIds.has(nudge.id) ? null : fillNudge(nudge, data);
    return filledNudge ? Array<Nudge>(weights[nudge.cat]).fill(filledNudge) : [];
  });
  return pickRandom(candidates) ?? pickRandom(GO_OUT_NUDGES.filter(({ needs }) => !needs.length));
}

export interface ChooseNudgeOptions {
  hostedThisMonth: boolean;
  city?: string | null;
  country?: string | null;
  events: readonly Event[];
  /** The top trending event; null if unknown. */
  topEvent: Event | null;
}

const isSameCity = (a?: string | null, b?: string | null) =>
  a?.trim().toLowerCase() === b?.trim().toLowerCase();

/** Shortens a title so that the message fits in two lines. */
const shortenTitle = (title: string | null) => {
  const characters = [...(title ?? '')];
  return characters.length > MAX_TITLE_LENGTH
    ? `${characters
        .slice(0, MAX_TITLE_LENGTH - 1)
        .join('')
        .trimEnd()}…`
    : title;
};

/** Returns whether this device has never shown a nudge. */
export const isFirstNudge = async () => !(await storage.getJson<NudgeState>(STORAGE_KEY));

/** Returns the nudge for this visit, or null if the last one was less than four hours ago. */
export async function chooseNudge({ hostedThisMonth, city, country, events, topEvent }: ChooseNudgeOptions) {
  const { lastShown, recent = [] } = (await storage.getJson<NudgeState>(STORAGE_KEY)) ?? {};
  // Use the absolute difference, as the device's clock may have been ahead.
  if (lastShown && Math.abs(Date.now() - lastShown) < MIN_NUDGE_INTERVAL_MS) return null;
  const clock = toLocalClock();
  const excluded = new Set(recent);
  // Exclude texts with the user's city if the event is elsewhere. In a city without events, only suggest
  // hosting.
  const hasNoLocalEvents = !events.some((event) => isSameCity(city, event.city));
  if (city)
    for (const { id, cat, needs } of GO_OUT_NUDGES) {
      const isInOtherCity = needs.includes('event')
        ? !isSameCity(city, topEvent?.city)
        : hasNoLocalEvents && cat !== 'host';
      if (needs.includes('city') && isInOtherCity) excluded.add(id);
    }
  const nudgeOptions = {
    hostedThisMonth,
    nearbyCount: events.length,
    isWeekend: [5, 6].includes(clock.getUTCDay()),
    dayOfMonth: clock.getUTCDate(),
    recentIds: excluded,
    data: {
      city: city || topEvent?.city,
      country,
      count: events.length > 1 ? events.length : null,
      event: topEvent && shortenTitle(topEvent.title),
    },
  };
  for (let attempt = 0; attempt < MAX_TRIES; attempt++) {
    const nudge = pickNudge(nudgeOptions);
    if (nudge?.route !== 'beacon') return nudge;
    excluded.add(nudge.id);
  }
  return null;
}

/** Records that the nudge was shown, which starts the four-hour pause and prevents repetitions. */
export async function saveShownNudge(id: number) {
  const { recent = [] } = (await storage.getJson<NudgeState>(STORAGE_KEY)) ?? {};
  const next = [id, ...recent.filter((recentId) => recentId !== id)].slice(0, MAX_RECENT_NUDGES);
  await storage.setJson(STORAGE_KEY, { lastShown: Date.now(), recent: next } satisfies NudgeState);
}
