import type { Event } from '../data/records';

const DEFAULT_REVEAL_THRESHOLD = 25;

/**
 * Returns the reveal progress of a secret headliner. The backend sends the name as "▓" characters until
 * enough people are going.
 */
export function headlinerRevealOf({
  secret_act,
  secret_reveal_threshold,
  going,
}: Pick<Event, 'secret_act' | 'secret_reveal_threshold' | 'going'>) {
  const threshold = secret_reveal_threshold || DEFAULT_REVEAL_THRESHOLD;
  return {
    threshold,
    isRevealed: !!secret_act && !/^▓+$/.test(secret_act.trim()),
    percent: Math.min(100, Math.round((going / threshold) * 100)),
    left: Math.max(0, threshold - going),
  };
}
