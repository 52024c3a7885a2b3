import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { Text } from '../../ui/Text';
import { EXPLORE_MOODS } from './moods';

/** Number that fits next to the hero card. */
const MAX_COLLAPSED_MOODS = 12;

interface Props {
  moods: readonly string[];
  /** In the two-pane layout, moods wrap to several lines and only some are shown. */
  isTwoPane: boolean;
  onChange: (moods: string[]) => void;
}

export function MoodRow({ moods, isTwoPane, onChange }: Props) {
  const [isOpen, setOpen] = useState(false);
  const options = EXPLORE_MOODS.filter(
    ({ key }, index) => !isTwoPane || isOpen || index < MAX_COLLAPSED_MOODS || moods.includes(key),
  );
  return (
    <View style={[styles.row, !isTwoPane && styles.below]}>
      <Text variant="caption" role="heading">
        What's your mood?
      </Text>
      <ChipRow
        mode="many"
        small={isTwoPane}
        wrap={isTwoPane}
        bleed={isTwoPane ? 0 : GUTTER}
        label="Select your mood"
        options={options}
        value={moods}
        onChange={onChange}
      />
      {isTwoPane && (
        <Button
          kind="ghost"
          icon={isOpen ? 'chevron-up' : 'chevron-down'}
          iconAt="end"
          label={isOpen ? 'Fewer moods' : `All ${EXPLORE_MOODS.length} moods`}
          onPress={() => setOpen(!isOpen)}
          style={styles.more}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: SPACING.sm },
  below: { marginTop: ROW_GAP },
  more: { alignSelf: 'flex-start', marginTop: -SPACING.xs },
});
