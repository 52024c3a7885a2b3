/*
 * Renders one targeting category as a card that opens to show its fields. The taxonomy entry in
 * `category` describes the fields, and `values` holds what has been chosen for them. A field's
 * type picks the control: chips, a tag input or a short number input. The controls report through
 * one callback that adds the category and field keys, so the card itself keeps nothing but its
 * open state.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { countFilledFields, type Targeting, type TargetingCategory } from '../../../data/business/targeting';
import { ROW_GAP, SPACING, useColors } from '../../../theme';
import { ChipRow } from '../../../ui/ChipRow';
import { FieldGroup } from '../../../ui/form/FieldGroup';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import { TagsInput } from './TagsInput';

interface TargetingSectionProps {
  category: TargetingCategory;
  /**
   * Undefined while the category has no values yet; the component then falls back to an empty
   * object.
   */
  values: Targeting[TargetingCategory['key']];
  /**
   * `value` is the field's complete new value: an array from chips and tags, a string from the
   * number input. The arguments have the same order as those of `setTargeting` in
   * `useMissionForm`.
   */
  onTargetingChange: (category: TargetingCategory['key'], field: string, value: string[] | string) => void;
}

/** Targeting fields of one category. Fields without effect on delivery are listed under "For your notes". */
export function TargetingSection({ category, values = {}, onTargetingChange }: TargetingSectionProps) {
  const colors = useColors();
  // Closing the card unmounts its fields. Chosen values survive because they are kept in `values`,
  // but state inside a control, such as a half-typed tag, is lost.
  const [isOpen, setOpen] = useState(false);
  const { key, label, icon, fields } = category;
  const set = countFilledFields(values);
  // A count of 1 gives '1 filter set' and 3 gives '3 filters set'. For 0 the caption is empty,
  // which hides its line and drops it from the accessibility label, so no stray comma follows the
  // category name.
  const caption = set ? `${set} ${set === 1 ? 'filter' : 'filters'} set` : '';
  return (
    <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <PressableScale
        accessibilityLabel={[label, caption].filter(Boolean).join(', ')}
        accessibilityState={{ expanded: isOpen }}
        aria-expanded={isOpen}
        scaleTo={0.98}
        onPress={() => setOpen(!isOpen)}
        style={styles.head}
      >
        <Icon name={icon} size={18} color="primaryInk" />
        <View style={styles.words}>
          <Text variant="row">{label}</Text>
          {!!caption && <Text variant="caption">{caption}</Text>}
        </View>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
      </PressableScale>
      {isOpen && (
        <View style={styles.fields}>
          {fields.map((field) => {
            const value = values[field.key];
            // A stored value can be a string or an array. Anything but an array counts as an empty
            // list here, so the chip and tag controls receive an array even before the first
            // choice.
            const list = Array.isArray(value) ? value : [];
            const name = field.decides ? field.label : `${field.label} · For your notes`;
            // Binds both keys, so the controls below just pass on the new value.
            const updateField = (next: string[] | string) => onTargetingChange(key, field.key, next);
            if (field.type === 'multi')
              return (
                <FieldGroup key={field.key} label={name}>
                  <ChipRow
                    mode="many"
                    small
                    wrap
                    label={field.label}
                    options={(field.options ?? []).map((option) => ({ key: option, label: option }))}
                    value={list}
                    onChange={updateField}
                  />
                </FieldGroup>
              );
            if (field.type === 'tags')
              return (
                <TagsInput
                  key={field.key}
                  label={name}
                  placeholder={field.placeholder}
                  tags={list}
                  onChange={updateField}
                />
              );
            // Any type other than 'multi' and 'tags' ends up here as a number input. Its value
            // stays a string such as '18', and `findMissionProblem` converts the ages with
            // `Number` when it compares them.
            return (
              <TextField
                key={field.key}
                label={name}
                placeholder={field.placeholder}
                inputMode="numeric"
                maxLength={3}
                value={typeof value === 'string' ? value : ''}
                onChangeText={updateField}
                style={styles.number}
              />
            );
          })}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 18, paddingHorizontal: SPACING.md },
  head: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    // Extends the hover background to the card's edges.
    marginHorizontal: -SPACING.md,
    paddingHorizontal: SPACING.md,
    borderRadius: 17,
  },
  words: { flex: 1, minWidth: 0 },
  fields: { gap: 16, paddingTop: SPACING.xs, paddingBottom: SPACING.md },
  number: { width: 160 },
});
