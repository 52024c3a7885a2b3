import { ScrollView, StyleSheet } from 'react-native';
import { FOCUS_RING_SPACE, GUTTER, SPACING } from '../../theme';
import { Pill } from '../../ui/Pill';

interface ActiveFilter {
  label: string;
  onRemove: () => void;
}

interface Props {
  /** Button that opens the filters; null if they are always visible beside the list. */
  opener: { label: string; isOpen: boolean; onPress: () => void } | null;
  active: readonly ActiveFilter[];
}

/** Filter button and active filters, so that it is clear why results are missing. */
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
