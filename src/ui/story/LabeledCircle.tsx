/*
 * Stacks a picture and a one-line name in a pressable column that is either fixed at 62 pixels or
 * grows with the name. Without `onPress` it is disabled.
 */
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { PressableScale } from '../PressableScale';
import { Text } from '../Text';

interface LabeledCircleProps {
  label: string;
  name: string;
  color: string;
  /** Never truncates the name, for bubbles whose name describes an action. */
  showsFullName?: boolean;
  onPress?: () => void;
  children: ReactNode;
}

/** A round picture with a name below it. */
export function LabeledCircle({ label, name, color, showsFullName, onPress, children }: LabeledCircleProps) {
  return (
    <PressableScale
      accessibilityLabel={label}
      disabled={!onPress}
      onPress={onPress}
      style={[styles.bubble, !showsFullName && styles.narrow]}
    >
      {children}
      <Text variant="small" color={color} numberOfLines={1} style={!showsFullName && styles.name}>
        {name}
      </Text>
    </PressableScale>
  );
}

/**
 * `narrow` and `name` go together: the name may overhang by 3 pixels per side, 62 + 2 * 3 = 68.
 * Without both, 62 is just the minimum.
 */
const styles = StyleSheet.create({
  bubble: { minWidth: 62, alignItems: 'center', gap: 4 },
  narrow: { width: 62 },
  name: { maxWidth: 68, marginHorizontal: -3 },
});
