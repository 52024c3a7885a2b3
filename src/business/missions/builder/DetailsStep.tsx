/*
 * Renders the name, type and dates of a mission, or the dates alone when `showsDatesOnly` is set.
 * In that mode a hint replaces the hidden name and type fields. The component holds no state and
 * reports edits as partial changes through `updateForm`. It also defines the props that the
 * creative page shares.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP } from '../../../theme';
import { ChipRow } from '../../../ui/ChipRow';
import { DateButton } from '../../../ui/form/DateButton';
import { FieldGroup } from '../../../ui/form/FieldGroup';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import { MAX_AD_TEXT_LENGTH, type MissionForm, type MissionFormProblem } from './missionForm';

/**
 * These keys go into the form as `campaign_type`, while the chips show a label made from them:
 * 'yolv_promo' becomes 'YOLV PROMO'. The string pattern in `replace` changes just the first
 * underscore, so a key with two would keep the second.
 */
const CAMPAIGN_TYPES = ['awareness', 'engagement', 'lock_in', 'yolv_promo', 'retarget', 'lookalike'];

export interface MissionStepProps {
  form: MissionForm;
  /**
   * Takes just the fields that change; `useMissionForm` merges them into the form and clears the
   * current problem.
   */
  updateForm: (change: Partial<MissionForm>) => void;
  /**
   * Null when there is nothing to report. A page compares `field` with its own inputs to decide
   * which one to mark.
   */
  problem: MissionFormProblem | null;
}

/** Name, type and dates of the mission. */
export function DetailsStep({
  form,
  updateForm,
  problem,
  showsDatesOnly,
}: MissionStepProps & { showsDatesOnly?: boolean }) {
  // Clearing a date stores null rather than an empty string. `findDateProblem` skips its
  // comparison when either date is null, so a mission may have an open start or end.
  return (
    <View style={styles.form}>
      {!showsDatesOnly && (
        <>
          <TextField
            label="Mission Name *"
            placeholder="e.g. Summer Yolv Push"
            characterLimit={MAX_AD_TEXT_LENGTH}
            hasError={problem?.field === 'name'}
            value={form.name}
            onChangeText={(name) => updateForm({ name })}
          />
          <FieldGroup label="Mission type">
            <ChipRow
              wrap
              label="Mission type"
              options={CAMPAIGN_TYPES.map((key) => ({ key, label: key.replace('_', ' ').toUpperCase() }))}
              value={form.campaign_type}
              onChange={(campaign_type) => updateForm({ campaign_type })}
            />
          </FieldGroup>
        </>
      )}
      {showsDatesOnly && (
        <Text color="muted">Its dates have passed. Choose new ones, or clear them, to show it again.</Text>
      )}
      <View style={styles.row}>
        <FieldGroup label="Start Date" style={styles.half}>
          <DateButton
            label="Start Date"
            empty="At once"
            day={form.start_date}
            onPick={(start_date) => updateForm({ start_date })}
            onClear={() => updateForm({ start_date: null })}
          />
        </FieldGroup>
        <FieldGroup label="End Date" style={styles.half}>
          <DateButton
            label="End Date"
            empty="Until paused"
            day={form.end_date}
            from={form.start_date}
            onPick={(end_date) => updateForm({ end_date })}
            onClear={() => updateForm({ end_date: null })}
          />
        </FieldGroup>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: 16 },
  row: { flexDirection: 'row', gap: ROW_GAP },
  half: { flex: 1, minWidth: 0 },
});
