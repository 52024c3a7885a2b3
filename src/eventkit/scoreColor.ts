import { SIGNAL_COLORS } from '../theme';

/** What the judges' points are worth, in percent; null: in quiet text. */
export function scoreColor(average: number | null) {
  if (average === null) return null;
  if (average >= 75) return SIGNAL_COLORS.success;
  return average >= 50 ? SIGNAL_COLORS.warning : SIGNAL_COLORS.danger;
}
