import { HOUR_MS } from '../../core/time/time';
import type { Moment } from '../../data/events/night/moments';

export const authorNameOf = ({ profiles }: Moment) => profiles?.username || 'Raroz';

/** Returns "5h left", or "30m left" in the last hour. */
export function timeLeftText(expires: string, now: Date) {
  const left = Math.max(0, Date.parse(expires) - now.getTime());
  return left >= HOUR_MS ? `${Math.floor(left / HOUR_MS)}h left` : `${Math.floor(left / 60_000)}m left`;
}
