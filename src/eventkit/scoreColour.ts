import { SIGNAL } from '../theme';

/** What the judges' points are worth, in percent; null: in quiet text. */
export function scoreColour(average: number | null) {
  if (average === null) return null;
  if (average >= 75) return SIGNAL.success;
  return average >= 50 ? SIGNAL.warning : SIGNAL.danger;
}
