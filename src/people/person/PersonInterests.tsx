/*
 * Lists a person's interests as chips in one horizontal strip, or nothing if there are none.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { interestLabel } from '../../data/events/feeds/categoryVocabulary';
import { SPACING } from '../../theme';
import { Chip } from '../../ui/Chip';
import { Text } from '../../ui/Text';

const MAX_INTERESTS = 10;

/** A single scrollable line, so that the first event stays visible. */
export function PersonInterests({ interests }: { interests?: readonly string[] | null }) {
  if (!interests?.length) return null;
  // Interests become labels before duplicates are dropped, because two of them may share a label
  // and the label is the React key. The limit comes last, so 12 interests with 9 different labels
  // show 9 chips.
  return (
    <View style={styles.group}>
      <Text variant="over">INTERESTS</Text>
      <ScrollView
        horizontal
        // Makes the row scrollable by keyboard: it contains no focusable elements.
        tabIndex={0}
        role="group"
        aria-label="Interests"
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.chips}
      >
        {[...new Set(interests.map(interestLabel))].slice(0, MAX_INTERESTS).map((interest) => (
          <Chip key={interest} label={interest} />
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * The strip's negative margin cancels the page's side padding, so chips scroll to the edge; the
 * content padding lines them up again.
 */
const styles = StyleSheet.create({
  group: { gap: SPACING.sm },
  strip: { marginHorizontal: -SPACING.lg, flexGrow: 0 },
  chips: { gap: SPACING.sm, paddingHorizontal: SPACING.lg },
});
