/*
 * Lets the user choose the page's colours from a radio group of chips, each painted with its
 * theme's background, text and primary colour. It keeps no selection itself but compares each id
 * with the one from the parent. The same group is either wrapped over several lines or put into a
 * sideways scroller, depending on the window.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { GUTTER, RADIUS, RING, SPACING, useRoles } from '../../theme';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { STORE_THEMES } from './storeThemes';

/** The colours that a page can have, each chip in its own. */
export function ThemeBar({ chosen, onChoose }: { chosen: string; onChoose: (id: string) => void }) {
  const roles = useRoles();
  const { wide } = useWindow();
  const chips = (
    <View
      role="radiogroup"
      aria-label="Colours of the page"
      {...choiceKeys}
      style={[styles.chips, wide && styles.wrapped]}
    >
      {STORE_THEMES.map(({ id, label, bg, primary, text }) => {
        // Drives the checked state, the tab stop and the thicker border together, so what is seen,
        // announced and focused agrees.
        const isChosen = id === chosen;
        return (
          <PressableScale
            key={id}
            accessibilityRole="radio"
            accessibilityLabel={label}
            accessibilityState={{ checked: isChosen }}
            tabIndex={tabStop(isChosen)}
            hitSlop={4}
            onPress={() => onChoose(id)}
            style={[
              styles.chip,
              { backgroundColor: bg, borderColor: roles.line },
              isChosen && { borderColor: roles.primary, borderWidth: 2 },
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
  // A mouse can't swipe.
  if (wide) return chips;
  // Swiping needs room up to the edges, so the scroller undoes the page's padding with negative
  // margins and gives it back inside.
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

/**
 * RING is added as padding and taken off as margin, which leaves room for the focus ring without
 * making the bar taller. The fixed chip height keeps a chosen chip, with a border of 2 instead of
 * 1, as tall as the others.
 */
const styles = StyleSheet.create({
  bar: { flexGrow: 0, marginHorizontal: -GUTTER, marginVertical: -RING },
  inside: { paddingHorizontal: GUTTER, paddingVertical: RING },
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
