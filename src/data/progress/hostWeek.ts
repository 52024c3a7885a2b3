import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { localDay, weekdayOf } from '../../core/time/time';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead } from '../kit/queryCache';
import { OwnPageCache } from '../kit/twoLevelCache';

export interface HostDay {
  /** "YYYY-MM-DD" */
  day: string;
  rsvps: number;
  vibes: number;
}

/**
 * Returns the RSVPs and vibes of the user's events for the last seven days, ending with today; empty without
 * posted events.
 */
export async function readHostWeek(userId: string, refreshKey: number): Promise<HostDay[] | undefined> {
  const storageKey = `week:${userId}`;
  const week = await cachedRead(queryKey('host_week', userId, refreshKey), async () => {
    const days = await callRead('readHostWeek', () => backendClient.rpc('host_week'));
    return days ?? undefined;
  });
  if (week) {
    void OwnPageCache.save(storageKey, week);
    return week;
  }
  // Offline, use the stored statistics if they are from today.
  const cachedWeek = await OwnPageCache.getStale<HostDay[]>(storageKey);
  return cachedWeek?.at(-1)?.day === localDay() ? cachedWeek : undefined;
}

/** Summarizes the week and sorts its days from Monday to Sunday. */
export function weekStats(week: readonly HostDay[]) {
  const rsvps = week.reduce((total, day) => total + day.rsvps, 0);
  const vibes = week.reduce((total, day) => total + day.vibes, 0);
  const total = rsvps + vibes;
  const fromMonday = ({ day }: HostDay) => (weekdayOf(day) + 6) % 7;
  return {
    total,
    rsvps,
    dailyVibes: vibes ? (vibes / 7).toFixed(1) : '0',
    rsvpRate: `${total ? Math.round((rsvps / total) * 100) : 0}%`,
    days: [...week]
      .sort((a, b) => fromMonday(a) - fromMonday(b))
      .map((hostDay) => ({
        day: hostDay.day,
        count: hostDay.rsvps + hostDay.vibes,
        isToday: hostDay === week.at(-1),
      })),
  };
}
