import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../theme';

/** Fingers swipe and tap; the keyboard and screen readers have buttons, which show once they are reached. */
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
  // Phones pass over what is wholly invisible.
  faint: { opacity: 0.011, pointerEvents: 'none' },
});
