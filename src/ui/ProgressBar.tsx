import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useRoles } from '../theme';

export type ProgressBarProps = {
  /** 0 to 1; anything beyond is cut off. */
  value: number;
  /** What grows here, for screen readers. */
  label: string;
  color?: string;
  height?: number;
  style?: StyleProp<ViewStyle>;
};

export function ProgressBar({ value, label, color, height = 6, style }: ProgressBarProps) {
  const roles = useRoles();
  const part = Math.min(1, Math.max(0, value || 0));
  return (
    <View
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(part * 100)}
      style={[styles.track, { height, borderRadius: height / 2, backgroundColor: roles.fillStrong }, style]}
    >
      <View
        style={{
          width: `${part * 100}%`,
          height,
          borderRadius: height / 2,
          backgroundColor: color ?? roles.primary,
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ track: { overflow: 'hidden', alignSelf: 'stretch' } });
