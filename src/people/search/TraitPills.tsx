import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Text } from '../../ui/Text';
import type { SelectedTraits, TraitGroup } from './personTraits';

interface Props {
  groups: readonly TraitGroup[];
  description: SelectedTraits;
  onChange: (description: SelectedTraits) => void;
  /** Beside the list the pills wrap; above it they scroll. */
  isTwoPane: boolean;
  bleed: number;
}

/** Pills for selecting traits; a second tap clears the selection. */
export function TraitPills({ groups, description, onChange, isTwoPane, bleed }: Props) {
  return groups.map(({ trait, label, options }) => (
    <View key={trait} style={styles.group}>
      <Text variant="over">{label}</Text>
      <ChipRow
        mode="toggle"
        small
        wrap={isTwoPane}
        bleed={isTwoPane ? 0 : bleed}
        label={label}
        options={options}
        value={description[trait]}
        onChange={(key) => onChange({ ...description, [trait]: key })}
      />
    </View>
  ));
}

const styles = StyleSheet.create({ group: { gap: SPACING.sm } });
