/*
 * Offers the store themes as a group of radio chips, in which one can be checked. The choice is
 * held by the parent: a press reports the theme's id, and the chip changes once that id comes back
 * as a prop. Wide windows get wrapping chips, others a row that scrolls sideways.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { FOCUS_RING_SPACE, GUTTER, RADIUS, SPACING, useColors } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { STORE_THEMES } from './storeThemes';

/** Color themes of the page; each chip uses its own colors. */
export function StoreThemePicker({
  selectedId,
  onChoose,
}: {
  /**
   * An id that matches no theme leaves each chip unchecked.
   */
  selectedId: string;
  onChoose: (id: string) => void;
}) {
  const colors = useColors();
  const { isWide } = useWindow();
  // Built once for both layouts, so roles, keyboard handling and selection are the same in each.
  const chips = (
    <View
      role="radiogroup"
      aria-label="Colours of the page"
      {...arrowKeyNavigation}
      style={[styles.chips, isWide && styles.wrapped]}
    >
      {STORE_THEMES.map(({ id, label, bg, primary, text }) => {
        const isChosen = id === selectedId;
        return (
          <PressableScale
            key={id}
            accessibilityRole="radio"
            accessibilityLabel={label}
            accessibilityState={{ checked: isChosen }}
            tabIndex={rovingTabIndex(isChosen)}
            hitSlop={4}
            onPress={() => onChoose(id)}
            style={[
              styles.chip,
              { backgroundColor: bg, borderColor: colors.line },
              isChosen && { borderColor: colors.primary, borderWidth: 2 },
            ]}
          >
            <View style={[styles.dot, { backgroundColor: primary }]} />
            <Text variant="label" color={text}>
              {label}
            </Text>
          </PressableScale>
        );
      })}
    </View>
  );
  // Desktop: the chips wrap, because a mouse can't swipe.
  if (isWide) return chips;
  // The negative side margins stretch the scroller over the page's padding, and the equal inner
  // padding puts the first chip back in line with the rest. The vertical pair does the same for
  // the focus ring, which the scroll view would otherwise cut off.
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.bar}
      contentContainerStyle={styles.inside}
    >
      {chips}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  bar: { flexGrow: 0, marginHorizontal: -GUTTER, marginVertical: -FOCUS_RING_SPACE },
  inside: { paddingHorizontal: GUTTER, paddingVertical: FOCUS_RING_SPACE },
  chips: { flexDirection: 'row', gap: SPACING.sm },
  wrapped: { flexWrap: 'wrap' },
  chip: {
    height: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    borderWidth: 1,
    borderRadius: RADIUS.pill,
    paddingHorizontal: 14,
  },
  dot: { width: 10, height: 10, borderRadius: 5 },
});
