import { ScrollView, StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Pill } from '../../ui/Pill';
import { appendTag, QUICK_TAGS } from './reelForm';

/** Hashtags that a tap appends to the caption. */
export const QuickTags = ({
  caption,
  onChange,
}: {
  caption: string;
  onChange: (caption: string) => void;
}) => (
  <ScrollView
    horizontal
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    style={styles.strip}
  >
    <View role="group" aria-label="Quick tags" style={styles.tags}>
      {QUICK_TAGS.map((tag) => (
        <Pill key={tag} small label={tag} onPress={() => onChange(appendTag(caption, tag))} />
      ))}
    </View>
  </ScrollView>
);

const styles = StyleSheet.create({
  strip: { marginHorizontal: -SPACING.lg },
  tags: { flexDirection: 'row', gap: SPACING.sm, paddingHorizontal: SPACING.lg, paddingVertical: SPACING.xs },
});
