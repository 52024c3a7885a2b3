import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Text } from '../../ui/Text';
import type { Description, TraitGroup } from './describe';

interface Props {
  groups: readonly TraitGroup[];
  description: Description;
  onChange: (description: Description) => void;
  /** Beside the list the pills stand in lines; above it they scroll. */
  isBeside: boolean;
  bleed: number;
}

/** Rows of pills with which somebody is described; a second tap takes a choice back. */
export function TraitRows({ groups, description, onChange, isBeside, bleed }: Props) {
  return groups.map(({ trait, label, options }) => (
    <View key={trait} style={styles.group}>
      <Text variant="over">{label}</Text>
      <ChipRow
        mode="toggle"
        small
        wrap={isBeside}
        bleed={isBeside ? 0 : bleed}
        label={label}
        options={options}
        value={description[trait]}
        onChange={(key) => onChange({ ...description, [trait]: key })}
      />
    </View>
  ));
}

const styles = StyleSheet.create({ group: { gap: SPACING.sm } });
