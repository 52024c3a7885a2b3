import type { Night } from '../../data/progress/nights';
import { weekRuns } from '../../data/progress/weekRuns';
import { momentOf, presentOf } from './counting';

export interface TouchDownStreak {
  current: number;
  longest: number;
  thisWeekendOut: boolean;
  /** It can still go on. */
  alive: boolean;
  message: string;
}

function messageOf(current: number, thisWeekendOut: boolean) {
  if (current >= 2)
    return `🔥 ${current} weekends running${thisWeekendOut ? '' : ' — keep it alive this weekend'}`;
  if (thisWeekendOut) return 'You started a streak — nice';
  return current ? 'One more weekend keeps it going' : 'Your next night out starts a streak';
}

/** The weeks in a row with a Touch Down. */
export function buildTouchDownStreak(
  moments: readonly Night['checked_in_at'][] = [],
  now = Date.now(),
): TouchDownStreak {
  const times = presentOf(moments).flatMap((moment) => momentOf(moment) ?? []);
  const { current, longest, hasThisWeek } = weekRuns(times, now);
  return {
    current,
    longest,
    thisWeekendOut: hasThisWeek,
    alive: current > 0,
    message: messageOf(current, hasThisWeek),
  };
}
