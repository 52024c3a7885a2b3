import { DAY_MS } from '../../core/time/time';
import type { PastTouchDown } from '../../data/progress/pastTouchDowns';
import { toTimestamp, withoutMissing } from './counting';

/** A Monday, at midnight UTC. */
export const WEEK_EPOCH = 4 * DAY_MS;
const WEEK_MS = 7 * DAY_MS;

/** Returns the number of weeks since `WEEK_EPOCH`. Weeks run from Monday to Sunday, in UTC. */
export const weekIndex = (at: number) => Math.floor((at - WEEK_EPOCH) / WEEK_MS);

export interface TouchDownStreak {
  current: number;
  longest: number;
  thisWeekendOut: boolean;
  /** The streak can still continue. */
  alive: boolean;
  message: string;
}

function streakMessageOf(current: number, thisWeekendOut: boolean) {
  if (current >= 2)
    return `🔥 ${current} weekends running${thisWeekendOut ? '' : ' — keep it alive this weekend'}`;
  if (thisWeekendOut) return 'You started a streak — nice';
  return current ? 'One more weekend keeps it going' : 'Your next night out starts a streak';
}

/** Counts consecutive weeks with a Touch Down. The current week can't break the streak until it is over. */
export function buildTouchDownStreak(
  moments: readonly PastTouchDown['checked_in_at'][],
  now: number,
): TouchDownStreak {
  const weeks = new Set(
    withoutMissing(moments).flatMap((moment) => {
      const at = toTimestamp(moment);
      return at === null ? [] : [weekIndex(at)];
    }),
  );
  const runUntil = (week: number) => {
    let run = 0;
    while (weeks.has(week - run)) run++;
    return run;
  };
  const thisWeek = weekIndex(now);
  const thisWeekendOut = weeks.has(thisWeek);
  const current = runUntil(thisWeekendOut ? thisWeek : thisWeek - 1);
  const lastWeeks = [...weeks].filter((week) => !weeks.has(week + 1));
  return {
    current,
    longest: Math.max(0, ...lastWeeks.map(runUntil)),
    thisWeekendOut,
    alive: current > 0,
    message: streakMessageOf(current, thisWeekendOut),
  };
}
