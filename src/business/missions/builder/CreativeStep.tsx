/*
 * Renders the mission form's page for ad texts, button link and budget. The component keeps no
 * state: values come from `form`, and an edit goes back through `updateForm` as a one-field
 * change. The inner `text` helper ties an input to its form field, so the inputs differ just in
 * labels, limits and keyboard. The budget stays a typed string here; `toMissionRow` turns it into
 * a number on saving.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP } from '../../../theme';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import type { MissionStepProps } from './DetailsStep';
import { MAX_AD_TEXT_LENGTH } from './missionForm';

/** Texts, button link and budget of the mission. */
export function CreativeStep({ form, updateForm, problem }: MissionStepProps) {
  // The returned props are spread into a `TextField`. As `problem` names a single field, at most
  // one input here shows the error state.
  const text = (field: 'headline' | 'subline' | 'cta_text' | 'cta_url' | 'budget_total') => ({
    value: form[field],
    hasError: problem?.field === field,
    // The computed key makes a change such as `{ headline: 'Hi' }`, so the other form fields stay
    // as they are. The parameter `text` hides the helper of the same name inside this arrow
    // function.
    onChangeText: (text: string) => updateForm({ [field]: text }),
  });
  return (
    <View style={styles.form}>
      <TextField
        label="Ad Headline"
        placeholder="Grab their attention..."
        characterLimit={MAX_AD_TEXT_LENGTH}
        {...text('headline')}
      />
      <TextField
        multiline
        label="Ad Subline"
        placeholder="Supporting copy..."
        characterLimit={MAX_AD_TEXT_LENGTH}
        {...text('subline')}
      />
      <View style={styles.row}>
        <TextField
          label="CTA Text"
          placeholder="RSVP Now"
          characterLimit={MAX_AD_TEXT_LENGTH}
          {...text('cta_text')}
          style={styles.half}
        />
        <TextField
          label="CTA URL (optional)"
          placeholder="https://..."
          inputMode="url"
          autoCapitalize="none"
          autoCorrect={false}
          characterLimit={2000}
          {...text('cta_url')}
          style={styles.half}
        />
      </View>
      <View style={styles.budget}>
        <TextField
          label="War Chest (R)"
          placeholder="e.g. 500"
          inputMode="decimal"
          maxLength={12}
          {...text('budget_total')}
        />
        <Text variant="caption">Nothing is charged.</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: 16 },
  row: { flexDirection: 'row', gap: ROW_GAP },
  half: { flex: 1, minWidth: 0 },
  budget: { gap: 6 },
});
