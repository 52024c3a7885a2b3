import { DAY } from '../../core/time/time';

/** A Monday, at midnight UTC. */
const WEEK_EPOCH = 4 * DAY;

/** Weeks run from Monday to Sunday, in UTC: a night that ends on Monday at two is of the weekend. */
export const weekIndex = (at: number) => Math.floor((at - WEEK_EPOCH) / (7 * DAY));

/** The weeks in a row in which something was, now and at best. One without is forgiven until it is over. */
export function weekRuns(moments: readonly number[], now = Date.now()) {
  const weeks = new Set(moments.map(weekIndex));
  const runUntil = (week: number) => {
    let run = 0;
    while (weeks.has(week - run)) run++;
    return run;
  };
  const thisWeek = weekIndex(now);
  const hasThisWeek = weeks.has(thisWeek);
  const ends = [...weeks].filter((week) => !weeks.has(week + 1));
  return {
    current: runUntil(hasThisWeek ? thisWeek : thisWeek - 1),
    longest: Math.max(0, ...ends.map(runUntil)),
    hasThisWeek,
  };
}
