/*
 * Lets the user type free-text tags and shows them as removable pills. The text being typed is
 * local state, while the list of tags belongs to the parent and changes through `onChange`.
 * Submitting, leaving the field and pressing the plus button all run the same `add` step.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../../theme';
import { IconButton } from '../../../ui/IconButton';
import { Pill } from '../../../ui/Pill';
import { TextField } from '../../../ui/TextField';

interface TagsInputProps {
  label: string;
  placeholder?: string;
  tags: string[];
  onChange: (tags: string[]) => void;
}

/** Input for free-text tags; ignores duplicates. */
export function TagsInput({ label, placeholder, tags, onChange }: TagsInputProps) {
  const [entry, setEntry] = useState('');
  // Trims first, so ' jazz ' is added as 'jazz'. The comparison is case-sensitive: 'Jazz' and
  // 'jazz' can both be in the list. Blank or duplicate text adds nothing, but the input is cleared
  // all the same. Uniqueness matters because the pills use the tag as their React key.
  const add = () => {
    const tag = entry.trim();
    if (tag && !tags.includes(tag)) onChange([...tags, tag]);
    setEntry('');
  };
  return (
    <View style={styles.field}>
      <TextField
        label={label}
        placeholder={placeholder}
        characterLimit={60}
        value={entry}
        onChangeText={setEntry}
        returnKeyType="done"
        submitBehavior="submit"
        onSubmitEditing={add}
        // Add the typed tag on blur too, as users forget to press the plus button.
        onBlur={add}
        end={<IconButton kind="plain" icon="plus" label={`Add to ${label}`} onPress={add} />}
      />
      {tags.length > 0 && (
        <View style={styles.tags}>
          {tags.map((tag) => (
            <Pill
              key={tag}
              small
              removes
              label={tag}
              onPress={() => onChange(tags.filter((existingTag) => existingTag !== tag))}
            />
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: SPACING.sm },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
});
