/*
 * Stacks the given picture and a one-line name in a column of fixed width, pressable only if there
 * is an action.
 */
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { PressableScale } from '../PressableScale';
import { Text } from '../Text';

interface BubbleProps {
  label: string;
  name: string;
  color: string;
  onPress?: () => void;
  children: ReactNode;
}

/** A round picture with a name under it. */
export function Bubble({ label, name, color, onPress, children }: BubbleProps) {
  return (
    <PressableScale accessibilityLabel={label} disabled={!onPress} onPress={onPress} style={styles.bubble}>
      {children}
      <Text variant="small" color={color} numberOfLines={1} style={styles.name}>
        {name}
      </Text>
    </PressableScale>
  );
}

/**
 * The negative margins let the name stick out by 5 pixels per side: 62 + 2 * 5 = 72, its maximum
 * width.
 */
const styles = StyleSheet.create({
  bubble: { width: 62, alignItems: 'center', gap: 4 },
  name: { maxWidth: 72, marginHorizontal: -5 },
});
