/*
 * Lays out a labelled block of controls: a top row with the label and an optional end element,
 * then the children below.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SPACING } from '../theme';
import { Text } from '../ui/Text';

interface GroupProps {
  label: string;
  /** At the right end of the label's line. */
  end?: ReactNode;
  children?: ReactNode;
  /**
   * Applied after the group's own style, so it can override the default gap.
   */
  style?: StyleProp<ViewStyle>;
}

/** Controls under one small label. */
export function Group({ label, end, children, style }: GroupProps) {
  return (
    <View style={[styles.group, style]}>
      <View style={styles.top}>
        <Text variant="over" style={styles.label}>
          {label}
        </Text>
        {end}
      </View>
      {children}
    </View>
  );
}

/**
 * The label's flex of 1 takes up the free width and so pushes the end element to the right edge.
 */
const styles = StyleSheet.create({
  group: { gap: SPACING.sm },
  top: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  label: { flex: 1 },
});
