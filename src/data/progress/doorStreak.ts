import { backendClient } from '../../core/backend/backendClient';
import { DAY_MS, dayOfNight, toLocalClock } from '../../core/time/time';
import { readAll } from '../kit/readAll';
import { OwnPageCache } from '../kit/twoLevelCache';
import type { DoorCheckIn } from '../records';

export type CheckIn = Pick<DoorCheckIn, 'id' | 'created_at' | 'city'>;

/** Value that a badge depends on. */
type BadgeMetric = 'weeks' | 'events' | 'lateNights' | 'cities';

interface CheckInBadge {
  id: string;
  icon: string;
  label: string;
  desc: string;
  metric: BadgeMetric;
  from: number;
}

export const CHECKIN_BADGES: readonly CheckInBadge[] = [
  {
    id: 'first_yolv',
    icon: '🎉',
    label: 'First Yolv',
    desc: 'Attended your first event',
    metric: 'events',
    from: 1,
  },
  {
    id: 'three_streak',
    icon: '🔥',
    label: 'On Fire',
    desc: '3-week check-in streak',
    metric: 'weeks',
    from: 3,
  },
  {
    id: 'night_owl',
    icon: '🦉',
    label: 'Night Owl',
    desc: 'Checked in after midnight 5 times',
    metric: 'lateNights',
    from: 5,
  },
  {
    id: 'social_magnet',
    icon: '🧲',
    label: 'Social Magnet',
    desc: 'At 10 different events',
    metric: 'events',
    from: 10,
  },
  {
    id: 'royal_raroz',
    icon: '👑',
    label: 'Royal Raroz',
    desc: '5-week check-in streak',
    metric: 'weeks',
    from: 5,
  },
  {
    id: 'explorer',
    icon: '🗺️',
    label: 'Explorer',
    desc: 'Events in 3 different cities',
    metric: 'cities',
    from: 3,
  },
  {
    id: 'yolv_master',
    icon: '💎',
    label: 'Yolv Master',
    desc: '25 events attended',
    metric: 'events',
    from: 25,
  },
  {
    id: 'legendary',
    icon: '⚡',
    label: 'Legendary',
    desc: '10-week streak — absolute legend',
    metric: 'weeks',
    from: 10,
  },
];

/** More than any user can reach. */
const MAX_CHECK_INS = 20_000;

/**
 * Returns the user's door check-ins, newest first; offline, the stored ones. Always reads them again, because
 * check-ins aren't broadcast.
 */
export async function readCheckIns(userId: string): Promise<CheckIn[] | undefined> {
  const storageKey = `door:${userId}`;
  const rows = await readAll('readCheckIns', MAX_CHECK_INS, (from, to) =>
    backendClient
      .from('event_checkins')
      .select('id, created_at, city')
      .eq('user_id', userId)
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to),
  );
  if (rows) void OwnPageCache.save(storageKey, rows);
  return rows ?? (await OwnPageCache.getStale<CheckIn[]>(storageKey)) ?? undefined;
}

/**
 * Returns the number of the week in which a check-in counts. Weeks run from Saturday to Friday; check-ins
 * after midnight count for the previous day.
 */
const weekOf = (moment: string) => Math.floor((Date.parse(dayOfNight(moment)) / DAY_MS + 5) / 7);

/** Returns the number of consecutive weeks with a check-in, up to the newest one. */
export function computeStreak(rows: readonly CheckIn[]): number {
  const weeks = new Set(rows.map(({ created_at }) => weekOf(created_at)));
  const newest = Math.max(...weeks);
  let streak = 0;
  while (weeks.has(newest - streak)) streak++;
  return streak;
}

export function computeUnlocked(rows: readonly CheckIn[], streak: number) {
  const counts: Record<BadgeMetric, number> = {
    weeks: streak,
    events: rows.length,
    lateNights: rows.filter(({ created_at }) => toLocalClock(created_at).getUTCHours() < 4).length,
    cities: new Set(rows.map(({ city }) => city).filter(Boolean)).size,
  };
  return CHECKIN_BADGES.map((badge) => ({ ...badge, unlocked: counts[badge.metric] >= badge.from }));
}
