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
  /** The latest first. */
  recent?: number[];
}

/** The nudge with everything filled in that it speaks of; null when some of that is not known. */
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

/** One that suits the moment, by chance. */
export function pickNudge({
  hostedThisMonth = true,
  nearbyCount = 0,
  isWeekend = false,
  dayOfMonth = 1,
  recentIds = new Set(),
  data = {},
}: NudgeSituation): Nudge | null {
  const toHost = dayOfMonth >= LATE_DAY_OF_MONTH ? 6 : 3;
  const weights: Record<NudgeCategory, number> = {
    host: hostedThisMonth ? 1 : toHost,
    discover: nearbyCount ? 5 : 0,
    network: 2,
    go_out: 3,
    crew: 2,
    identity: 1,
    special: isWeekend ? 4 : 1,
  };
  const pool = GO_OUT_NUDGES.flatMap((nudge) => {
    const filled = recentIds.has(nudge.id) ? null : fillNudge(nudge, data);
    return filled ? Array<Nudge>(weights[nudge.cat]).fill(filled) : [];
  });
  return pickRandom(pool) ?? pickRandom(GO_OUT_NUDGES.filter(({ needs }) => !needs.length));
}

export interface ChooseNudgeOptions {
  hostedThisMonth: boolean;
  city?: string | null;
  country?: string | null;
  events: readonly Event[];
  /** What trends most; null where that isn't known. */
  topEvent: Event | null;
}

const isSameCity = (a?: string | null, b?: string | null) =>
  a?.trim().toLowerCase() === b?.trim().toLowerCase();

/** The line holds two rows of text. */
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

/** The nudge for this visit; null within four hours after the last one. */
export async function chooseNudge({ hostedThisMonth, city, country, events, topEvent }: ChooseNudgeOptions) {
  const { lastShown, recent = [] } = (await storage.getJson<NudgeState>(STORAGE_KEY)) ?? {};
  // The device's clock may have been ahead.
  if (lastShown && Math.abs(Date.now() - lastShown) < MIN_NUDGE_INTERVAL_MS) return null;
  const clock = toLocalClock();
  const excluded = new Set(recent);
  // What is on in Durban is not "right here" in Soweto, and a town with nothing on has no plans: it lacks hosts.
  const isQuiet = !events.some((event) => isSameCity(city, event.city));
  if (city)
    for (const { id, cat, needs } of GO_OUT_NUDGES) {
      const isElsewhere = needs.includes('event')
        ? !isSameCity(city, topEvent?.city)
        : isQuiet && cat !== 'host';
      if (needs.includes('city') && isElsewhere) excluded.add(id);
    }
  const situation = {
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
  for (let tries = 0; tries < MAX_TRIES; tries++) {
    const nudge = pickNudge(situation);
    if (nudge?.route !== 'beacon') return nudge;
    excluded.add(nudge.id);
  }
  return null;
}

/** It has been seen: the next comes in four hours, and says something else. */
export async function saveShownNudge(id: number) {
  const { recent = [] } = (await storage.getJson<NudgeState>(STORAGE_KEY)) ?? {};
  const next = [id, ...recent.filter((recentId) => recentId !== id)].slice(0, MAX_RECENT_NUDGES);
  await storage.setJson(STORAGE_KEY, { lastShown: Date.now(), recent: next } satisfies NudgeState);
}
