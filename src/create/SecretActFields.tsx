import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { MAX_LENGTHS } from '../core/text/limits';
import { RADIUS, SPACING, useColors } from '../theme';
import { FieldGroup } from '../ui/form/FieldGroup';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import type { PostForm } from './postForm';

const SECRET_ACT_EXAMPLES = [
  ['Surprise Guest DJ Set', 50],
  ['Secret Venue Address Details', 75],
  ['Free Cocktail Voucher Code', 30],
];

interface SecretActFieldsProps {
  form: PostForm;
  set: (changes: Partial<PostForm>) => void;
}

/** Fields for an act that stays secret until enough people are going. */
export function SecretActFields({ form, set }: SecretActFieldsProps) {
  const colors = useColors();
  const [secretHelpOpen, setSecretHelpOpen] = useState(false);
  return (
    <FieldGroup
      label="Hidden act"
      end={
        <IconButton
          kind="plain"
          icon="help-circle"
          iconSize={16}
          size={20}
          label="What is a secret headliner?"
          color={secretHelpOpen ? colors.primaryInk : colors.muted}
          onPress={() => setSecretHelpOpen(!secretHelpOpen)}
        />
      }
    >
      {secretHelpOpen && (
        <View style={[styles.help, { backgroundColor: colors.tint }]}>
          <Text variant="row">💡 Secret Headliner Examples:</Text>
          <Text variant="cardBody">
            Keep surprise features hidden on the event page until your RSVPs reach a target threshold!
          </Text>
          {SECRET_ACT_EXAMPLES.map(([name, threshold]) => (
            <Text key={name} variant="cardBody">
              • “{name}” (unlocked at {threshold} RSVPs)
            </Text>
          ))}
        </View>
      )}
      <TextField
        hideLabel
        label="Secret headliner"
        placeholder="Hidden act — unlocks when RSVPs hit a target"
        value={form.secretAct}
        onChangeText={(secretAct) => set({ secretAct })}
        characterLimit={MAX_LENGTHS['events.secret_act']}
      />
      {!!form.secretAct.trim() && (
        <TextField
          hideLabel
          label="Reveal at how many RSVPs?"
          placeholder="Reveal at how many RSVPs? (default 25)"
          value={form.revealThreshold}
          onChangeText={(text) => set({ revealThreshold: text.replace(/\D/g, '') })}
          inputMode="numeric"
          maxLength={6}
        />
      )}
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  help: { borderRadius: RADIUS.input, padding: SPACING.md, gap: SPACING.xs },
});
