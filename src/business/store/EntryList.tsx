/*
 * Edits one list inside a block's config: inputs for the next item, a button that adds it, and the
 * present items with a remove button each. Both the config and the half-typed entry belong to the
 * parent, so every keystroke, addition and removal goes out through a callback and comes back as
 * props.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Group } from '../../ui/form/Group';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import type { Entries } from './blockFields';
import { type Entry, withEntry, withoutEntry } from './blockForm';
import type { BlockConfig } from './blockKinds';
import { listOf } from './config';

interface EntryListProps {
  field: Entries;
  config: BlockConfig;
  /**
   * Texts typed so far, by input key. A key that is missing shows as an empty input.
   */
  entry: Entry;
  onEntry: (entry: Entry) => void;
  onChange: (config: BlockConfig) => void;
}

/** A list of a block: what comes next is typed above, what stands there can go. */
export function EntryList({ field, config, entry, onEntry, onChange }: EntryListProps) {
  const roles = useRoles();
  // A list that the config lacks counts as empty. Items are told apart by position, for the React
  // key as well as for removal, so two equal items can be removed one by one.
  const items = listOf(config, field.key) ?? [];
  // Just the first input is required, and spaces alone don't count; the others may stay empty.
  const isReady = !!entry[field.inputs[0].key]?.trim();
  return (
    <Group label={field.label}>
      {field.inputs.map(({ key, label, placeholder, ...input }) => (
        <TextField
          key={key}
          {...input}
          hideLabel
          label={label}
          placeholder={placeholder ?? label}
          autoCapitalize={input.inputMode === 'url' ? 'none' : undefined}
          most={2000}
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
          // Uses the entry as typed; the next call then empties the inputs for another item.
          onChange(withEntry(config, field, entry));
          onEntry({});
        }}
      />
      {items.length > 0 && (
        <View role="list" aria-label={field.label} style={styles.items}>
          {items.map((item, at) => {
            // The row also gets the config, because its text can depend on a value outside the
            // item, such as the currency of a price.
            const words = field.row(item, config);
            return (
              <View key={at} role="listitem" style={[styles.item, { backgroundColor: roles.fill }]}>
                <Text numberOfLines={2} style={styles.words}>
                  {words}
                </Text>
                <IconButton
                  kind="plain"
                  icon="x"
                  iconSize={18}
                  color={roles.ink(roles.danger)}
                  label={`Remove ${words}`}
                  onPress={() => onChange(withoutEntry(config, field, at))}
                />
              </View>
            );
          })}
        </View>
      )}
    </Group>
  );
}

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
