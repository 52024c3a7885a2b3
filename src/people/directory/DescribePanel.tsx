import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { SliderField } from '../finding/SliderField';
import { TraitRows } from '../finding/TraitRows';
import { ANY_AGE, TRAITS } from './traits';
import type { Directory } from './useDirectory';

interface Props {
  directory: Directory;
  isDescribed: boolean;
  isBeside: boolean;
}

/** How old somebody is, how they look and what they like. */
export function DescribePanel({ directory, isDescribed, isBeside }: Props) {
  const { ages, setAges, description, setDescription } = directory;
  const [min, max] = ages;
  return (
    <>
      <View style={styles.head}>
        <Text variant="row" style={styles.title}>
          Describe who you're looking for
        </Text>
        {isDescribed && (
          <Button
            kind="ghost"
            label="Clear All"
            onPress={() => {
              setAges(ANY_AGE);
              setDescription({});
            }}
          />
        )}
      </View>
      <SliderField
        label="Age Range — Min"
        min={18}
        max={60}
        unit=" yrs"
        value={min}
        onRest={(age) => setAges([Math.min(age, max - 1), max])}
      />
      <SliderField
        label="Age Range — Max"
        min={18}
        max={70}
        unit=" yrs"
        value={max}
        onRest={(age) => setAges([min, Math.max(age, min + 1)])}
      />
      <TraitRows
        groups={TRAITS}
        description={description}
        onChange={setDescription}
        isBeside={isBeside}
        bleed={SPACING.md}
      />
    </>
  );
}

const styles = StyleSheet.create({
  head: { minHeight: 44, marginBottom: -12, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { flex: 1 },
});
