/*
 * Shows the inputs for one new list entry, a button that adds it, and the existing entries with a
 * remove button each. It holds no state: the config and the pending entry come from the parent,
 * and each action hands back a new value through `onChange` or `onEntry`. The list is one key
 * inside the block's config, so adding and removing return a whole config.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { listInConfig } from './blockConfig';
import type { ListBlockField } from './blockFields';
import { appendEntry, type BlockEntry, removeEntry } from './blockForm';
import type { BlockConfig } from './blockTypes';

interface BlockEntryListProps {
  field: ListBlockField;
  config: BlockConfig;
  /**
   * Texts of the entry being typed, by input key. An input not yet touched has no key and is shown
   * as empty.
   */
  entry: BlockEntry;
  onEntry: (entry: BlockEntry) => void;
  onChange: (config: BlockConfig) => void;
}

/** Edits a list of a block: adds new entries and removes existing ones. */
export function BlockEntryList({ field, config, entry, onEntry, onChange }: BlockEntryListProps) {
  const colors = useColors();
  // A config without this list is treated as an empty one.
  const items = listInConfig(config, field.key) ?? [];
  // The first input decides whether an entry can be added; spaces alone do not count. The field
  // therefore needs at least one input, and the later ones may stay blank.
  const isReady = !!entry[field.inputs[0].key]?.trim();
  return (
    <FieldGroup label={field.label}>
      {field.inputs.map(({ key, label, placeholder, ...input }) => (
        <TextField
          key={key}
          {...input}
          hideLabel
          label={label}
          placeholder={placeholder ?? label}
          autoCapitalize={input.inputMode === 'url' ? 'none' : undefined}
          characterLimit={2000}
          value={entry[key] ?? ''}
          onChangeText={(text) => onEntry({ ...entry, [key]: text })}
        />
      ))}
      <Button
        kind="soft"
        icon="plus"
        label={field.add}
        disabled={!isReady}
        onPress={() => {
          // Adds the entry first, then empties the inputs for the next one. Both calls use the
          // values of this render, so the reset does not affect what was added.
          onChange(appendEntry(config, field, entry));
          onEntry({});
        }}
      />
      {items.length > 0 && (
        <View role="list" aria-label={field.label} style={styles.items}>
          {items.map((item, index) => {
            // The row text can depend on the config as well as the item. It also names the remove
            // button, so a screen reader can tell the buttons apart.
            const text = field.row(item, config);
            // Items are identified by position, both as key and for `removeEntry`, so of two equal
            // entries exactly the tapped one goes. The rows drawn here hold no typed input that
            // could move to a neighbour.
            return (
              <View key={index} role="listitem" style={[styles.item, { backgroundColor: colors.fill }]}>
                <Text numberOfLines={2} style={styles.words}>
                  {text}
                </Text>
                <IconButton
                  kind="plain"
                  icon="x"
                  iconSize={18}
                  color={colors.ink(colors.danger)}
                  label={`Remove ${text}`}
                  onPress={() => onChange(removeEntry(config, field, index))}
                />
              </View>
            );
          })}
        </View>
      )}
    </FieldGroup>
  );
}

/**
 * `words` may shrink below its text width, which keeps the remove button inside the row.
 */
const styles = StyleSheet.create({
  items: { gap: SPACING.sm },
  item: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: RADIUS.input,
    paddingLeft: SPACING.md,
  },
  words: { flex: 1, minWidth: 0 },
});
