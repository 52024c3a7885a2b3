import { SIGNAL_COLORS } from '../theme';

/** Returns the color for a judges' average in percent, or null for the muted text color. */
export function scoreColor(average: number | null) {
  if (average === null) return null;
  if (average >= 75) return SIGNAL_COLORS.success;
  return average >= 50 ? SIGNAL_COLORS.warning : SIGNAL_COLORS.danger;
}
