import { StyleSheet, View } from 'react-native';
import { SPACING } from '../theme';
import { ChipRow } from '../ui/ChipRow';
import { FieldGroup } from '../ui/form/FieldGroup';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { ageRangeText } from './eventAudience';
import { MAX_AGE_CHOICES, MIN_AGE_CHOICES, type PostForm } from './postForm';

const MIN_AGE_OPTIONS = MIN_AGE_CHOICES.map((age) => ({ key: String(age), label: age ? `${age}+` : 'Any' }));
const MAX_AGE_OPTIONS = MAX_AGE_CHOICES.map((age) => ({
  key: String(age),
  label: age === 99 ? '99+' : age ? `≤${age}` : 'No limit',
}));

const parseAgeInput = (text: string) => Number(text.replace(/\D/g, ''));

interface AgeRangeProps {
  ageMin: number;
  ageMax: number;
  set: (changes: Partial<Pick<PostForm, 'ageMin' | 'ageMax'>>) => void;
  valid?: boolean;
}

export function AgeRangeFields({ ageMin, ageMax, set, valid }: AgeRangeProps) {
  return (
    <FieldGroup label="Age Range" valid={valid}>
      <Text variant="small">MIN AGE</Text>
      <ChipRow
        label="Minimum age"
        options={MIN_AGE_OPTIONS}
        bleed={SPACING.lg}
        value={String(ageMin)}
        onChange={(age) => set({ ageMin: Number(age) })}
      />
      <Text variant="small">MAX AGE</Text>
      <ChipRow
        label="Maximum age"
        options={MAX_AGE_OPTIONS}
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
          onChangeText={(text) => set({ ageMin: parseAgeInput(text) })}
          style={styles.age}
        />
        <TextField
          label="Or type custom max age"
          placeholder="e.g. 45"
          inputMode="numeric"
          maxLength={3}
          value={ageMax > 0 ? String(ageMax) : ''}
          onChangeText={(text) => set({ ageMax: parseAgeInput(text) })}
          style={styles.age}
        />
      </View>
      {ageMin > 0 && (
        <Text variant="row" color="primaryInk">
          Allowed: {ageRangeText(ageMin, ageMax)}
        </Text>
      )}
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  typed: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm, marginTop: SPACING.xs },
  age: { flex: 1 },
});
