import { Children, type ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { FOCUS_RING_SPACE, ROW_GAP } from '../theme';

export interface RailProps {
  label: string;
  /** Horizontal padding of the parent, which the rail extends over. */
  bleed?: number;
  /** Space between cards. Pills use less. */
  gap?: number;
  /**
   * Set if the cards contain no buttons. The rail itself then gets the keyboard focus, so that keys can
   * scroll it.
   */
  hasNoButtons?: boolean;
  children: ReactNode;
}

/** A horizontal list of cards. */
export function Rail({ label, bleed = 0, gap = ROW_GAP, hasNoButtons = false, children }: RailProps) {
  return (
    <ScrollView
      horizontal
      keyboardShouldPersistTaps="handled"
      role="list"
      aria-label={label}
      tabIndex={hasNoButtons ? 0 : undefined}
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
  // `display: contents` keeps the card itself in the layout: the list item exists only for screen readers.
  item: { display: 'contents' },
  rail: { paddingVertical: FOCUS_RING_SPACE },
});
