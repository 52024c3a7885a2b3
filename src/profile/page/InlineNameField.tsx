/*
 * Edits one short text in place, with Save and Cancel below it. The parent owns the text and
 * decides whether it is ready; this component keeps only the busy state and the last problem. Save
 * and the keyboard's submit key run the same function, which passes the trimmed text to onSave.
 * Nothing here closes the field after a success, so the parent has to stop rendering it.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';

interface Props {
  label: string;
  placeholder: string;
  value: string;
  maxLength?: number;
  isReady: boolean;
  /** Disables auto-correction and capitalization. */
  isHandle?: boolean;
  onChange: (text: string) => void;
  /** Resolves to the problem if saving failed. */
  onSave: (text: string) => Promise<string | undefined>;
  onCancel: () => void;
}

/** Name that is edited in place. Blank text changes nothing. */
export function InlineNameField({
  label,
  placeholder,
  value,
  maxLength,
  isReady,
  isHandle,
  onChange,
  onSave,
  onCancel,
}: Props) {
  const colors = useColors();
  const [busy, startWork, endWork] = useBusy();
  const [problem, setProblem] = useState('');
  const save = async () => {
    const text = value.trim();
    // The submit key reaches this even while the button is disabled, so readiness is tested again.
    // Text of spaces only trims to nothing and returns without a message.
    if (!text || !isReady) return;
    setProblem('');
    // A falsy answer means the work was not started, and onSave is not called a second time.
    if (!startWork()) return;
    // A failure is expected as returned text: endWork follows only when this promise resolves.
    const refusal = await onSave(text);
    endWork();
    if (refusal) setProblem(refusal);
  };
  return (
    <View style={styles.edit}>
      <TextField
        label={label}
        hideLabel
        placeholder={placeholder}
        value={value}
        characterLimit={maxLength}
        counter={!!maxLength}
        hasError={!!problem}
        autoFocus
        selectTextOnFocus
        autoCapitalize={isHandle ? 'none' : 'words'}
        autoCorrect={false}
        submitBehavior="submit"
        onChangeText={(text) => {
          // A problem belongs to the text that caused it, so the first keystroke takes it away.
          setProblem('');
          onChange(text);
        }}
        onSubmitEditing={save}
        onKeyPress={({ nativeEvent }) => nativeEvent.key === 'Escape' && onCancel()}
      />
      {!!problem && (
        <Text variant="caption" role="alert" color={colors.ink(colors.danger)}>
          {problem}
        </Text>
      )}
      <View style={styles.buttons}>
        <Button
          kind="small"
          label="Save"
          accessibilityLabel={`Save ${label.toLowerCase()}`}
          busy={busy}
          disabled={!isReady}
          onPress={save}
        />
        <Button kind="smallQuiet" label="Cancel" disabled={busy} onPress={onCancel} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  edit: { gap: SPACING.sm, paddingBottom: SPACING.sm },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
});
