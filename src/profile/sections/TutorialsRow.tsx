/*
 * Draws a pressable row that opens the tutorials screen and tells how many of the first tutorials
 * are done. What it shows follows from the progress hook: the count chooses the caption, and two
 * flags control the NEW mark and the moment at which the caption appears.
 */
import { StyleSheet, View } from 'react-native';
import { openScreen } from '../../shell/screens';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { FIRST_TUTORIALS, useTutorialProgress } from '../useTutorialProgress';

/** Link to the tutorials, with the number of completed ones. */
export default function TutorialsRow() {
  const colors = useColors();
  const { done, isReady, isNew } = useTutorialProgress();
  // Compared with >=, so a count above FIRST_TUTORIALS also gets the closing sentence and not a
  // fraction greater than one. Until isReady is set, a single space is drawn in its place, which
  // keeps the line's height and stops the row from jumping.
  const caption =
    done >= FIRST_TUTORIALS
      ? 'All done! Tap to review how Dav Orozo works.'
      : `${done}/${FIRST_TUTORIALS} completed — each takes a few minutes.`;
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityLabel={`Tutorials, ${caption}`}
      onPress={() => openScreen('tutorials', {})}
      scaleTo={0.98}
      style={[styles.row, { borderBottomColor: colors.line }]}
    >
      <Icon name="book-open" size={18} color="muted" />
      <View style={styles.words}>
        <View style={styles.title}>
          <Text variant="row" accessibilityRole="header">
            Tutorials
          </Text>
          {isNew && (
            <View style={[styles.badge, { backgroundColor: colors.dangerSolid }]}>
              <Text variant="over" color="#ffffff">
                NEW
              </Text>
            </View>
          )}
        </View>
        <Text variant="caption">{isReady ? caption : ' '}</Text>
      </View>
      <Icon name="chevron-right" size={18} color="muted" />
    </PressableScale>
  );
}

/**
 * The row has a minimum height and not a fixed one, so it can grow with the text.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: SPACING.sm,
    borderBottomWidth: 1,
  },
  words: { flex: 1, minWidth: 0 },
  title: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  badge: { paddingHorizontal: 6, paddingVertical: 2, borderRadius: 9 },
});
