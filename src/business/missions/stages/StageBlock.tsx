/*
 * Renders the card of one playbook stage: a header that switches the offer on or off, a hint, and
 * the text fields while the offer is on. The card holds no form state. Values come from `form`,
 * and each edit leaves through `onChange` as a change of one field, which the parent merges and
 * passes back down. Switching a stage off hides its fields but changes nothing except `enabled`,
 * so the typed texts are back when it is switched on again.
 */
import { StyleSheet, View } from 'react-native';
import { PHASE_META } from '../../../data/business/eventPhase';
import { alpha, ROW_GAP, SPACING, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Switch } from '../../../ui/Switch';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import type { PlaybookStage, StageForm } from './stageForms';

interface StageBlockProps {
  stage: PlaybookStage;
  form: StageForm;
  /**
   * Receives only the fields that changed. The caller has to merge them into the current form,
   * because replacing it would lose the `id` and the other texts.
   */
  onChange: (change: Partial<StageForm>) => void;
}

/**
 * The whole header is the pressable switch and carries the accessibility role and state. The
 * `Switch` inside it gets a value but no handler, so it just displays the state.
 */
export function StageBlock({ stage, form, onChange }: StageBlockProps) {
  const colors = useColors();
  // The label is also part of the name of each text field. The cards share the same placeholders,
  // so without it a screen reader would announce identical fields for every stage.
  const { label, icon, color } = PHASE_META[stage.key];
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colors.fill, borderColor: form.enabled ? alpha(color, 0.6) : colors.line },
      ]}
    >
      <PressableScale
        accessibilityRole="switch"
        accessibilityLabel={label}
        accessibilityState={{ checked: form.enabled }}
        haptic="select"
        scaleTo={0.98}
        onPress={() => onChange({ enabled: !form.enabled })}
        style={styles.head}
      >
        <View style={[styles.badge, { backgroundColor: colors.soft(color) }]}>
          <Icon name={icon} size={14} color={colors.softInk(color)} />
          <Text variant="over" color={colors.softInk(color)}>
            {label}
          </Text>
        </View>
        <Switch value={form.enabled} />
      </PressableScale>
      <Text variant="caption">{stage.blurb}</Text>
      {form.enabled && (
        <>
          <TextField
            hideLabel
            label={`Offer headline, ${label}`}
            placeholder="Offer headline"
            maxLength={60}
            value={form.headline}
            onChangeText={(headline) => onChange({ headline })}
          />
          <View style={styles.row}>
            <TextField
              hideLabel
              label={`Button text, ${label}`}
              placeholder="Button text"
              maxLength={24}
              value={form.cta_text}
              onChangeText={(cta_text) => onChange({ cta_text })}
              style={styles.half}
            />
            <TextField
              hideLabel
              label={`Link (optional), ${label}`}
              placeholder="Link (optional)"
              inputMode="url"
              autoCapitalize="none"
              autoCorrect={false}
              characterLimit={2000}
              value={form.cta_url}
              onChangeText={(cta_url) => onChange({ cta_url })}
              style={styles.half}
            />
          </View>
        </>
      )}
    </View>
  );
}

/**
 * `minWidth: 0` lets the two fields of a row shrink below the width of their content, so that they
 * share the row equally.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 1.5, borderRadius: 18, padding: SPACING.md, gap: ROW_GAP },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    borderRadius: 8,
    paddingHorizontal: 10,
    paddingVertical: 6,
  },
  row: { flexDirection: 'row', gap: ROW_GAP },
  half: { flex: 1, minWidth: 0 },
});
