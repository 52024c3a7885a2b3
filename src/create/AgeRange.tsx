/*
 * Lets the user set the age limits of a post, with chips for common ages and fields for others. It
 * keeps no state of its own: chips and fields show the same `ageMin` and `ageMax` and report
 * changes through `set`, so a typed age that is also a choice selects its chip. In both values 0
 * stands for no limit.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { Group } from '../ui/form/Group';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { ageSpan } from './audience';
import { MAX_AGE_CHOICES, MIN_AGE_CHOICES, type PostForm } from './form';

/**
 * Keys are text because `ChipRow` compares them with `String(ageMin)`; `onChange` turns them back
 * into numbers.
 */
const MIN_AGES = MIN_AGE_CHOICES.map((age) => ({ key: String(age), label: age ? `${age}+` : 'Any' }));
/**
 * 99 is tested first, or it would read "≤99"; 0 becomes "No limit".
 */
const MAX_AGES = MAX_AGE_CHOICES.map((age) => ({
  key: String(age),
  label: age === 99 ? '99+' : age ? `≤${age}` : 'No limit',
}));

/**
 * Drops everything but digits, so "18+" gives 18. A cleared field gives 0, which removes the limit
 * and shows the placeholder again.
 */
const readAge = (text: string) => Number(text.replace(/\D/g, ''));

interface AgeRangeProps {
  ageMin: number;
  ageMax: number;
  /**
   * Receives only the changed limit, so the caller must merge it into the form and keep the other
   * one.
   */
  set: (changes: Partial<Pick<PostForm, 'ageMin' | 'ageMax'>>) => void;
  valid?: boolean;
}

export function AgeRange({ ageMin, ageMax, set, valid }: AgeRangeProps) {
  return (
    <Group label="Age Range" valid={valid}>
      <Text variant="small">MIN AGE</Text>
      <ChipRow
        label="Minimum age"
        options={MIN_AGES}
        bleed={SPACING.lg}
        value={String(ageMin)}
        onChange={(age) => set({ ageMin: Number(age) })}
      />
      <Text variant="small">MAX AGE</Text>
      <ChipRow
        label="Maximum age"
        options={MAX_AGES}
        bleed={SPACING.lg}
        value={String(ageMax)}
        onChange={(age) => set({ ageMax: Number(age) })}
      />
      <View style={styles.typed}>
        <TextField
          label="Or type custom min age"
          placeholder="e.g. 18"
          inputMode="numeric"
          maxLength={3}
          value={ageMin > 0 ? String(ageMin) : ''}
          onChangeText={(text) => set({ ageMin: readAge(text) })}
          style={styles.age}
        />
        <TextField
          label="Or type custom max age"
          placeholder="e.g. 45"
          inputMode="numeric"
          maxLength={3}
          value={ageMax > 0 ? String(ageMax) : ''}
          onChangeText={(text) => set({ ageMax: readAge(text) })}
          style={styles.age}
        />
      </View>
      {ageMin > 0 && (
        <Text variant="row" color="primaryInk">
          Allowed: {ageSpan(ageMin, ageMax)}
        </Text>
      )}
    </Group>
  );
}

/**
 * Equal `flex` values give both fields the same width.
 */
const styles = StyleSheet.create({
  typed: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm, marginTop: SPACING.xs },
  age: { flex: 1 },
});
