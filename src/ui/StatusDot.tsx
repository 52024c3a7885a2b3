/*
 * Maps status keys to a colour, icon and label, and draws a status as a small coloured dot.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SIGNAL_COLORS } from '../theme';

/** Colour, icon and label of each status, shared by all screens. */
export const STATUS = {
  live: { color: SIGNAL_COLORS.success, icon: 'radio', label: 'Live' },
  verified: { color: SIGNAL_COLORS.success, icon: 'check-circle', label: 'Verified' },
  hot: { color: '#f97316', icon: 'trending-up', label: 'Hot' },
  intent: { color: SIGNAL_COLORS.warning, icon: 'clock', label: 'Filling' },
  warning: { color: SIGNAL_COLORS.warning, icon: 'alert-triangle', label: 'Heads up' },
  full: { color: SIGNAL_COLORS.danger, icon: 'slash', label: 'Full' },
  free: { color: '#22d3ee', icon: 'tag', label: 'Free' },
  muted: { color: '#9ca3af', icon: 'minus', label: '' },
} as const;

/**
 * Because the table is constant, this is a union of its exact entries.
 */
export type StatusToken = (typeof STATUS)[keyof typeof STATUS];

/** Returns the status for a key, or the muted status if the key is unknown. */
export const statusToken = (key: string | null | undefined): StatusToken =>
  key && Object.hasOwn(STATUS, key) ? STATUS[key as keyof typeof STATUS] : STATUS.muted;

interface StatusDotProps {
  status?: string | null;
  size?: number;
  style?: StyleProp<ViewStyle>;
}

/**
 * The default applies only to `undefined`: leaving out `status` gives the live dot, while `null`
 * reaches `statusToken` and gives the muted one.
 */
export function StatusDot({ status = 'live', size = 8, style }: StatusDotProps) {
  // Only the table's own keys match, so a key such as "toString" also ends up muted. A status
  // without a label gets neither role nor label.
  const { color, label } = statusToken(status);
  return (
    <View
      role={label ? 'img' : undefined}
      aria-label={label || undefined}
      style={[
        styles.dot,
        { width: size, height: size, borderRadius: size / 2, backgroundColor: color },
        style,
      ]}
    />
  );
}

/**
 * Keeps the dot round beside long text in a tight row.
 */
const styles = StyleSheet.create({ dot: { flexShrink: 0 } });
