import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../theme';

/** Buttons for keyboard and screen reader users, who can't swipe. They become visible on focus. */
export function AccessibilityButtons({ top, children }: { top: number; children: ReactNode }) {
  const [hasFocus, setFocus] = useState(false);
  return (
    <View
      onFocus={() => setFocus(true)}
      onBlur={() => setFocus(false)}
      style={[styles.row, { top }, !hasFocus && styles.faint]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { position: 'absolute', left: 12, flexDirection: 'row', gap: SPACING.sm },
  // Screen readers on phones skip elements with opacity 0.
  faint: { opacity: 0.011, pointerEvents: 'none' },
});
