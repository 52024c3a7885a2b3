/**
 * Splits the time until a moment into countdown parts: 90,061,000 ms gives one day, hour, minute
 * and second.
 */
export type TimeLeft = {
  /** Milliseconds; 0 if the time is over. */
  left: number;
  isOver: boolean;
  days: number;
  hours: number;
  minutes: number;
  seconds: number;
};

export function timeLeft(to: number, now: number): TimeLeft {
  const left = Math.max(0, to - now);
  // Rounded down, so during the last 999 ms all parts are 0 while `isOver` is still false.
  const total = Math.floor(left / 1000);
  return {
    left,
    isOver: left === 0,
    days: Math.floor(total / 86400),
    hours: Math.floor(total / 3600) % 24,
    minutes: Math.floor(total / 60) % 60,
    seconds: total % 60,
  };
}
