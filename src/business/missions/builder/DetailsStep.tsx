import { StyleSheet, View } from 'react-native';
import { ROW_GAP } from '../../../theme';
import { ChipRow } from '../../../ui/ChipRow';
import { DayButton } from '../../../ui/form/DayButton';
import { Group } from '../../../ui/form/Group';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import { type Fault, type MissionForm, MOST_AD } from './missionForm';

const CAMPAIGN_TYPES = ['awareness', 'engagement', 'lock_in', 'yolv_promo', 'retarget', 'lookalike'];

export interface StepProps {
  form: MissionForm;
  put: (change: Partial<MissionForm>) => void;
  fault: Fault | null;
}

/** What the mission is called, which kind it is, and when it runs. */
export function DetailsStep({ form, put, fault, isDated }: StepProps & { isDated?: boolean }) {
  return (
    <View style={styles.form}>
      {!isDated && (
        <>
          <TextField
            label="Mission Name *"
            placeholder="e.g. Summer Yolv Push"
            most={MOST_AD}
            fault={fault?.field === 'name'}
            value={form.name}
            onChangeText={(name) => put({ name })}
          />
          <Group label="Mission type">
            <ChipRow
              wrap
              label="Mission type"
              options={CAMPAIGN_TYPES.map((key) => ({ key, label: key.replace('_', ' ').toUpperCase() }))}
              value={form.campaign_type}
              onChange={(campaign_type) => put({ campaign_type })}
            />
          </Group>
        </>
      )}
      {isDated && (
        <Text color="muted">Its days are over. Give it new ones, or none, and it is shown again.</Text>
      )}
      <View style={styles.row}>
        <Group label="Start Date" style={styles.half}>
          <DayButton
            label="Start Date"
            empty="At once"
            day={form.start_date}
            onPick={(start_date) => put({ start_date })}
            onClear={() => put({ start_date: null })}
          />
        </Group>
        <Group label="End Date" style={styles.half}>
          <DayButton
            label="End Date"
            empty="Until paused"
            day={form.end_date}
            from={form.start_date}
            onPick={(end_date) => put({ end_date })}
            onClear={() => put({ end_date: null })}
          />
        </Group>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: 16 },
  row: { flexDirection: 'row', gap: ROW_GAP },
  half: { flex: 1, minWidth: 0 },
});
