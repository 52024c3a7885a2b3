/*
 * Draws one pressable row that leads to the tutorials and reports progress on them. A single hook
 * supplies the count, whether it is ready and whether the NEW badge shows; the row turns these
 * into one sentence. That sentence serves twice, as the visible caption and as part of the label
 * spoken for the whole row.
 */
import { StyleSheet, View } from 'react-native';
import { openDoor } from '../../shell/doors';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TUTORIALS_WANTED, useTutorialsDone } from '../useTutorialsDone';

/** The way to the tutorials, and how many are still to come. */
export default function TutorialsRow() {
  const roles = useRoles();
  const { done, isReady, isNew } = useTutorialsDone();
  // Reaching the wanted number or passing it picks the first sentence, so a fraction such as 4/3
  // cannot show; were 3 wanted, a count of 2 would give "2/3 completed". Until isReady holds, the
  // caption is a single space, which keeps the height of the line without showing a count too
  // early.
  const line =
    done >= TUTORIALS_WANTED
      ? 'All done! Tap to review how Dav Orozo works.'
      : `${done}/${TUTORIALS_WANTED} completed — finish to unlock your first badge.`;
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityLabel={`Tutorials, ${line}`}
      onPress={() => openDoor('tutorials', {})}
      scaleTo={0.98}
      style={[styles.row, { borderBottomColor: roles.line }]}
    >
      <Icon name="book-open" size={18} color="muted" />
      <View style={styles.words}>
        <View style={styles.title}>
          <Text variant="row" accessibilityRole="header">
            Tutorials
          </Text>
          {isNew && (
            <View style={[styles.badge, { backgroundColor: roles.dangerSolid }]}>
              <Text variant="over" color="#ffffff">
                NEW
              </Text>
            </View>
          )}
        </View>
        <Text variant="caption">{isReady ? line : ' '}</Text>
      </View>
      <Icon name="chevron-right" size={18} color="muted" />
    </PressableScale>
  );
}

/**
 * The words may shrink below their natural width (minWidth 0), so long text wraps instead of
 * pushing the chevron out of the row.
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
