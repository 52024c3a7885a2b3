import { ScrollView, StyleSheet } from 'react-native';
import { FOCUS_RING_SPACE, GUTTER, SPACING } from '../../theme';
import { Pill } from '../../ui/Pill';

interface ActiveFilter {
  label: string;
  onRemove: () => void;
}

interface Props {
  /** What opens the filters; null where they stand beside the list. */
  opener: { label: string; isOpen: boolean; onPress: () => void } | null;
  active: readonly ActiveFilter[];
}

/** The way to the filters, and each that is on: no result hides behind one that can't be read. */
export function FilterPills({ opener, active }: Props) {
  if (!opener && !active.length) return null;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.strip}
      contentContainerStyle={styles.pills}
    >
      {opener && (
        <Pill
          soft
          icon="sliders"
          label={opener.label}
          selected={active.length > 0}
          expanded={opener.isOpen}
          onPress={opener.onPress}
        />
      )}
      {active.map(({ label, onRemove }) => (
        <Pill key={label} label={label} removes onPress={onRemove} />
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  strip: { marginHorizontal: -GUTTER, marginVertical: -FOCUS_RING_SPACE },
  pills: { gap: SPACING.sm, paddingHorizontal: GUTTER, paddingVertical: FOCUS_RING_SPACE },
});
