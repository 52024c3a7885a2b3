// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useColors } from '../theme';

export type ProgressBarProps = {
  /** From 0 to 1; other values are clamped. */
  value: number;
  /** Screen reader label. */
  label: string;
  color?: string;
  /** From 0 to 1: the bar is drawn in full colour up to here, and paler from here to `value`. */
  solid?: number;
  height?: number;
  style?: StyleProp<ViewStyle>;
};

const PALE_OPACITY = 0.35;
const clampShare = (value: number) => Math.min(1, Math.max(0, value || 0));

export function ProgressBar({ value, label, color, solid, height = 6, style }: ProgressBarProps) {
  const colors = useColors();
  const share = clampShare(value);
  const bar = { height, borderRadius: height / 2, backgroundColor: color ?? colors.primary };
  return (
    <View
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share * 100)}
      style={[styles.track, { height, borderRadius: height / 2, backgroundColor: colors.fillStrong }, style]}
    >
      <View style={[bar, { width: `${share * 100}%` }, solid !== undefined && { opacity: PALE_OPACITY }]} />
      {solid !== undefined && <View style={[bar, styles.solid, { width: `${clampShare(solid) * 100}%` }]} />}
    </View>
  );
}

const styles = StyleSheet.create({
  track: { overflow: 'hidden', alignSelf: 'stretch' },
  solid: { position: 'absolute', left: 0, top: 0 },
});
