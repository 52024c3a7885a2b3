import { HOUR } from '../../core/time/time';
import type { Moment } from '../../data/events/night/moments';

export const nameOf = ({ profiles }: Moment) => profiles?.username || 'Raroz';

/** "5h left", and in the last hour "30m left". */
export function timeLeft(expires: string, now: Date) {
  const left = Math.max(0, Date.parse(expires) - now.getTime());
  return left >= HOUR ? `${Math.floor(left / HOUR)}h left` : `${Math.floor(left / 60_000)}m left`;
}
