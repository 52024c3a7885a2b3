import { useRef } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { MIN_AGE } from '../../core/settings/minAge';
import { GENDER_ANSWERS } from '../../core/text/gender';
import { MAX_LENGTHS } from '../../core/text/limits';
import { NO_BIRTHDAY_EFFECT } from '../../data/people/age';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { parseBirthday } from './accountRules';
import { ChoiceRow } from './ChoiceRow';
import { MinorNote } from './MinorNote';
import { FIELD_EXAMPLES, INTERESTS } from './signUpOptions';
import { ageLimitText, type SignInForm } from './useSignIn';

const BIRTHDAY_PARTS = [
  { key: 'day', label: 'Day', placeholder: 'DD', length: 2 },
  { key: 'month', label: 'Month', placeholder: 'MM', length: 2 },
  { key: 'year', label: 'Year', placeholder: 'YYYY', length: 4 },
] as const;

function birthdayHint({ minAge, needsBirthday }: SignInForm) {
  if (minAge) return ageLimitText(minAge);
  return needsBirthday ? `You must be ${MIN_AGE} or older.` : `Without it, ${NO_BIRTHDAY_EFFECT}`;
}

/** Second step of the sign-up: personal details and interests. */
export function AboutFields({ form }: { form: SignInForm }) {
  const { fields, set } = form;
  const colors = useColors();
  const parts = useRef<(TextInputInstance | null)[]>([]);
  const birthday = parseBirthday([fields.day, fields.month, fields.year], useMinute());

  const toggle = (label: string) =>
    set({
      interests: fields.interests.includes(label)
        ? fields.interests.filter((interest) => interest !== label)
        : [...fields.interests, label],
    });

  return (
    <>
      <Button
        kind="ghost"
        icon="arrow-left"
        label="Back to account details"
        disabled={form.busy}
        onPress={form.back}
        style={styles.back}
      />
      {/* Lets the user check the address. With a typo no email arrives, and a later change needs one. */}
      <Text variant="caption">You sign in with {fields.email.trim()}</Text>
      <TextField
        label="Your Name"
        hint="The name people see on your profile"
        value={fields.name}
        onChangeText={(name) => set({ name })}
        placeholder={`e.g. ${FIELD_EXAMPLES.name}`}
        autoComplete="name"
        characterLimit={MAX_LENGTHS['profiles.display_name']}
      />
      <TextField
        label="City"
        hint="So we can show you events near you"
        value={fields.city}
        onChangeText={(city) => set({ city })}
        placeholder="e.g. Johannesburg, Cape Town..."
        characterLimit={MAX_LENGTHS['profiles.city']}
      />
      <Group
        label={form.needsBirthday ? 'Birthday *' : 'Birthday'}
        hint={`${birthdayHint(form)} Your year stays private.`}
      >
        <View style={styles.row}>
          {BIRTHDAY_PARTS.map(({ key, label, placeholder, length }, index) => (
            <TextField
              key={key}
              ref={(field) => {
                parts.current[index] = field;
              }}
              label={label}
              hideLabel
              value={fields[key]}
              onChangeText={(text) => {
                const digits = text.replace(/\D/g, '').slice(0, length);
                set({ [key]: digits });
                if (digits.length === length && digits.length > fields[key].length)
                  parts.current[index + 1]?.focus();
              }}
              placeholder={placeholder}
              keyboardType="number-pad"
              style={{ flex: length === 4 ? 1.35 : 1 }}
            />
          ))}
        </View>
        {'birth_date' in birthday && <MinorNote born={birthday} style={styles.hint} />}
      </Group>
      <Group label="Gender">
        <View style={styles.pills} role="radiogroup">
          {GENDER_ANSWERS.map((gender) => (
            <Pill
              key={gender}
              role="radio"
              label={gender}
              selected={fields.gender === gender}
              onPress={() => set({ gender: fields.gender === gender ? '' : gender })}
            />
          ))}
        </View>
      </Group>
      <Group label="What are you into?" hint="Pick a few — this helps us show you events you'll love">
        <View style={styles.pills}>
          {INTERESTS.map(({ label, icon }) => (
            <Pill
              key={label}
              role="checkbox"
              soft
              material
              icon={icon}
              label={label}
              selected={fields.interests.includes(label)}
              onPress={() => toggle(label)}
            />
          ))}
        </View>
      </Group>
      <View style={[styles.box, { backgroundColor: colors.fill }]}>
        <Group
          label="Email Confirmation"
          hint="We'll always send a confirmation email. Choose when to confirm:"
        >
          <View role="radiogroup">
            <ChoiceRow
              label="Verify email first"
              selected={!fields.confirmLater}
              onPress={() => set({ confirmLater: false })}
            />
            <ChoiceRow
              label="Start now, verify later"
              selected={fields.confirmLater}
              onPress={() => set({ confirmLater: true })}
            />
          </View>
        </Group>
      </View>
      <ChoiceRow
        isCheckbox
        label="Email me about new events and updates."
        selected={fields.wantsEmail}
        onPress={() => set({ wantsEmail: !fields.wantsEmail })}
      />
    </>
  );
}

function Group({ label, hint, children }: { label: string; hint?: string; children: React.ReactNode }) {
  return (
    <View role="group" aria-label={label}>
      <Text variant="over">{label}</Text>
      {!!hint && (
        <Text variant="caption" style={styles.hint}>
          {hint}
        </Text>
      )}
      <View style={styles.content}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  back: { alignSelf: 'flex-start', marginLeft: -SPACING.xs, marginVertical: -SPACING.sm },
  row: { flexDirection: 'row', gap: SPACING.sm },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  hint: { marginTop: 6 },
  content: { marginTop: 6 },
  box: { borderRadius: RADIUS.glass, padding: SPACING.md, paddingBottom: SPACING.xs },
});
