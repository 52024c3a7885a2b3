/*
 * Lays out a form from field definitions inside a sheet and leaves its values, validation and
 * storage to the row editor. `RowFormSheet` groups the fields into lines, and `Field` renders each
 * by its kind, reads its value from `form` and reports edits through `change`. Only the references
 * to the text inputs are kept here, so that Enter can move between them.
 */
import { type ReactNode, type Ref, useRef } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../Button';
import { ChipRow } from '../ChipRow';
import { Sheet } from '../overlay/Sheet';
import { TextField } from '../TextField';
import { useWindow } from '../useWindow';
import { CheckboxRow } from './CheckboxRow';
import { FieldGroup } from './FieldGroup';
import { type FormField, fieldRowsOf, isTextInputField, maxLengthOf } from './formFields';
import type { RowEditor } from './useRowEditor';

export interface RowFormSheetProps {
  editor: RowEditor;
  title: string;
  saveLabel?: string;
  /** Adds a button for publishing as the main action. Enter still only saves. */
  publish?: { label: string; onPress: () => void };
  /** Content below individual fields, by field key. */
  below?: Record<string, ReactNode>;
}

/** The sheet with the form for adding or editing a row. */
export function RowFormSheet({ editor, title, saveLabel = 'Save', publish, below = {} }: RowFormSheetProps) {
  const { fields, isSaving, save, close } = editor;
  const { hasSheetCards: hasKeyboard } = useWindow();
  // Inputs by field key. React calls the ref callbacks with null when an input goes away, hence
  // the optional call before `focus`.
  const inputs = useRef(new Map<string, TextInputInstance | null>());
  // Enter follows this list, so it skips choices and checkboxes: with a text, a choice and a text
  // field, it moves from the first to the third.
  const textFields = fields.filter(isTextInputField);

  const inputPropsOf = (key: string) => {
    // For a choice or checkbox the index is -1, which makes `next` the first text field, but
    // `Field` doesn't use these props for those kinds. The last text field has no `next`, so Enter
    // saves there.
    const fieldIndex = textFields.findIndex((field) => field.key === key);
    const next = textFields[fieldIndex + 1];
    return {
      ref: ((input) => void inputs.current.set(key, input)) as Ref<TextInputInstance>,
      autoFocus: editor.isNew && fieldIndex === 0,
      returnKeyType: next ? ('next' as const) : ('done' as const),
      submitBehavior: 'submit' as const,
      // Enter moves to the next field only on touch devices. Hardware keyboards have Tab for that.
      onSubmitEditing: () => (next && !hasKeyboard ? inputs.current.get(next.key)?.focus() : save()),
    };
  };

  // While a save runs, the fields take no touches and the save button is disabled. The busy state
  // shows on the publish button if there is one.
  return (
    <Sheet
      visible={editor.isOpen}
      title={title}
      maxHeight={0.88}
      closeOnBackdrop={false}
      isUnsaved={editor.isUnsaved}
      onClose={close}
      footer={
        <View style={styles.line}>
          <Button
            kind={publish ? 'secondary' : 'primary'}
            label={saveLabel}
            busy={isSaving && !publish}
            disabled={isSaving}
            onPress={save}
            style={styles.field}
          />
          {publish && <Button {...publish} busy={isSaving} style={styles.field} />}
        </View>
      }
    >
      <View pointerEvents={isSaving ? 'none' : 'auto'} style={styles.fields}>
        {fieldRowsOf(fields).map((row) => (
          <View key={row[0].key} style={styles.line}>
            {row.map((field) => (
              <View key={field.key} style={styles.field}>
                <Field field={field} editor={editor} cursor={inputPropsOf(field.key)} />
                {below[field.key]}
              </View>
            ))}
          </View>
        ))}
      </View>
    </Sheet>
  );
}

interface FieldProps {
  field: FormField;
  editor: RowEditor;
  cursor: object;
}

function Field({ field, editor: { form, change, invalidKey }, cursor: inputProps }: FieldProps) {
  const { hasSheetCards: hasKeyboard } = useWindow();
  const { key, label } = field;
  // Undefined while the editor has no row, because `form` is empty then. The conversions below
  // turn that into an unticked box or empty text.
  const value = form[key];
  if (field.kind === 'tick')
    return <CheckboxRow title={label} value={value === true} onChange={(on) => change(key, on)} />;
  if (field.kind === 'choice')
    return (
      <FieldGroup label={label} style={styles.field}>
        <ChipRow
          label={label}
          // Mouse users can't swipe, so wrap the options.
          wrap={hasKeyboard}
          bleed={hasKeyboard ? 0 : SPACING.lg}
          options={field.options}
          value={String(value ?? '')}
          onChange={(selectedKey) => {
            // The choice comes first, then the values it fills in: if `fills` returns `{ end:
            // '22:00' }`, `change` runs for `key` and then for `end`. The calls add up because the
            // editor builds each update on the latest state.
            const changes = { [key]: selectedKey, ...field.fills?.(selectedKey) };
            for (const each in changes) change(each, changes[each]);
          }}
        />
      </FieldGroup>
    );
  // A multiline field drops the submit props, so Enter doesn't save or move on from it. The
  // undefined values must follow the spread to override it; the ref stays, so the field before can
  // still focus this one.
  return (
    <TextField
      {...(field.multiline
        ? { ...inputProps, submitBehavior: undefined, onSubmitEditing: undefined }
        : inputProps)}
      label={label}
      placeholder={field.placeholder}
      multiline={field.multiline}
      hint={field.hint}
      keyboardType={field.keyboard ?? (field.isTime ? 'numbers-and-punctuation' : undefined)}
      autoCapitalize={field.isHandle ? 'none' : undefined}
      autoCorrect={!field.isHandle}
      characterLimit={maxLengthOf(field)}
      hasError={invalidKey === key}
      value={String(value ?? '')}
      onChangeText={(text) => change(key, text)}
      style={styles.field}
    />
  );
}

/**
 * Equal `flex` with `minWidth: 0` splits a line evenly between two fields, even if the content of
 * one is wider.
 */
const styles = StyleSheet.create({
  fields: { gap: SPACING.md },
  line: { flexDirection: 'row', gap: 10 },
  field: { flex: 1, minWidth: 0 },
});
