import { Text } from '../../ui/Text';
import { UsernameField } from './UsernameField';
import type { SignInForm } from './useSignIn';

/** Shown after the sign-up if another user has just taken the username. */
export function NewUsernameFields({ form }: { form: SignInForm }) {
  return (
    <>
      <Text color="muted">Your account is ready — only the username is gone. Pick another one.</Text>
      <UsernameField
        value={form.fields.username}
        onChangeText={(username) => form.set({ username })}
        onSubmitEditing={form.saveHandle}
      />
    </>
  );
}
