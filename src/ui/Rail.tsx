import { Children, type ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { FOCUS_RING_SPACE, ROW_GAP } from '../theme';

export interface RailProps {
  label: string;
  /** How far it reaches beyond what it stands in: to the screen edge. */
  bleed?: number;
  /** Between cards; pills stand closer. */
  gap?: number;
  /** Nothing in it can be pressed: the keyboard reaches it as a whole, to scroll it. */
  isStill?: boolean;
  children: ReactNode;
}

/** Cards side by side, scrolled sideways. */
export function Rail({ label, bleed = 0, gap = ROW_GAP, isStill = false, children }: RailProps) {
  return (
    <ScrollView
      horizontal
      keyboardShouldPersistTaps="handled"
      role="list"
      aria-label={label}
      tabIndex={isStill ? 0 : undefined}
      showsHorizontalScrollIndicator={false}
      style={[styles.strip, { marginHorizontal: -bleed }]}
      contentContainerStyle={[styles.rail, { gap, paddingHorizontal: bleed }]}
    >
      {Children.map(children, (card) => (
        <View role="listitem" style={styles.item}>
          {card}
        </View>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  strip: { flexGrow: 0, marginVertical: -FOCUS_RING_SPACE },
  // A name for ears alone: the card itself stands in the strip.
  item: { display: 'contents' },
  rail: { paddingVertical: FOCUS_RING_SPACE },
});
