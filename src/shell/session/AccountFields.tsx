import { useRef } from 'react';
import { ScrollView, StyleSheet, type TextInputInstance, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Pill } from '../../ui/Pill';
import { TextField } from '../../ui/TextField';
import { isValidEmail, isValidPassword } from './accountRules';
import { EMAIL_DOMAINS, FIELD_EXAMPLES } from './signUpOptions';
import { UsernameField } from './UsernameField';
import type { SignInForm } from './useSignIn';

/** The sign-in form, and the first step of the sign-up. */
export function AccountFields({ form }: { form: SignInForm }) {
  const { fields, set, mode } = form;
  const email = useRef<TextInputInstance>(null);
  const password = useRef<TextInputInstance>(null);
  const signingIn = mode === 'signin';
  return (
    <>
      {!signingIn && (
        <UsernameField
          value={fields.username}
          onChangeText={(username) => set({ username })}
          onSubmitEditing={() => email.current?.focus()}
        />
      )}
      <View style={styles.email}>
        <TextField
          ref={email}
          label="Email"
          valid={fields.email ? isValidEmail(fields.email) : undefined}
          value={fields.email}
          onChangeText={(text) => set({ email: text })}
          placeholder={FIELD_EXAMPLES.email}
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          // Password managers store the email as the username.
          autoComplete="username"
          submitBehavior="submit"
          onSubmitEditing={() => password.current?.focus()}
        />
        {fields.email !== '' && !fields.email.includes('@') && (
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            style={styles.bleed}
            contentContainerStyle={styles.chips}
          >
            {EMAIL_DOMAINS.map((domain) => (
              <Pill
                key={domain}
                small
                label={`@${domain}`}
                onPress={() => set({ email: `${fields.email.trim()}@${domain}` })}
              />
            ))}
          </ScrollView>
        )}
      </View>
      <View>
        <TextField
          ref={password}
          label="Password"
          valid={fields.password ? isValidPassword(fields.password) : undefined}
          value={fields.password}
          onChangeText={(text) => set({ password: text })}
          placeholder="••••••••"
          secureTextEntry
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete={signingIn ? 'current-password' : 'new-password'}
          onSubmitEditing={signingIn ? form.enter : form.continueSignUp}
        />
        {signingIn && (
          <Button kind="ghost" label="Forgot password?" onPress={form.forgotPassword} style={styles.forgot} />
        )}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  email: { gap: SPACING.sm },
  bleed: { marginHorizontal: -SPACING.lg },
  chips: { gap: SPACING.sm, paddingHorizontal: SPACING.lg },
  forgot: { alignSelf: 'flex-start', marginLeft: -SPACING.xs, marginBottom: -SPACING.sm },
});
