/*
 * Asks for a new email address and then tells the user to confirm it from both mailboxes. One
 * sheet has two steps: the form, and a waiting page that appears while an address is pending. The
 * pending address comes from a hook and not from this component, so reopening the sheet during a
 * pending change starts on the waiting page. Submitting leads from the form to that page, and "Use
 * another address" leads back.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import type { ScreenProps } from '../../shell/screens';
import { isValidEmail } from '../../shell/session/accountRules';
import { requestEmailChange } from '../../shell/session/emailChange';
import { MessageBox } from '../../shell/session/MessageBox';
import { useAuth } from '../../shell/session/useAuth';
import { useEmailChange } from '../../shell/session/useEmailChange';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';

/** Changes the email address of the account, once the user has opened a link in both mailboxes. */
export default function ChangeEmailSheet({ onClose }: ScreenProps<'changeEmail'>) {
  const { user } = useAuth();
  const newEmail = useEmailChange();
  // Shows the form although a change is pending. Setting it does not touch the pending request,
  // which is replaced or kept only by what happens after submitting.
  const [isEditing, setEditing] = useState(false);
  const [input, setInput] = useState('');
  const [error, setError] = useState('');
  const [busy, startWork, endWork] = useBusy();
  const currentEmail = user?.email ?? '';
  // The step is derived and not stored: a pending address gives the waiting page unless the user
  // chose to edit. Typed text counts as unsaved only in the form step.
  const isWaiting = !!newEmail && !isEditing;

  const submit = async () => {
    setError('');
    // Both the keyboard's submit key and the button end up here, so the guard against a second
    // request sits in the function itself.
    if (!user || !startWork()) return;
    // Resolves to the text of a refusal, or to something falsy when the request was accepted.
    const refusal = await requestEmailChange(user, input);
    endWork();
    // Leaves the input as typed, so the user can correct the address instead of entering it again.
    if (refusal) return setError(refusal);
    setInput('');
    // Gives the step back to the pending address: once the hook reports one, the waiting page
    // shows.
    setEditing(false);
  };

  return (
    <Sheet
      title={isWaiting ? 'Check both mailboxes' : 'Change email'}
      step={isWaiting ? 'waiting' : 'form'}
      isUnsaved={!isWaiting && !!input.trim()}
      onClose={onClose}
    >
      {isWaiting ? (
        <View style={styles.page}>
          <Text>
            Within an hour, open the link that we sent to {currentEmail}, and the one to {newEmail}. Until
            then you sign in with {currentEmail}.
          </Text>
          <Text variant="caption">
            No email at {newEmail}? Check the spelling and the spam folder. An address that already has an
            account gets none.
          </Text>
          <Button label="Done" wide onPress={onClose} />
          <Button kind="ghost" label="Use another address" onPress={() => setEditing(true)} />
        </View>
      ) : (
        <View style={styles.page}>
          <Text color="muted">
            You sign in with {currentEmail}. To change that, open the links that we send to this address and
            to the new one.
          </Text>
          <TextField
            label="New email"
            value={input}
            onChangeText={(text) => {
              // The old refusal was about the previous text, so it goes with the first keystroke.
              setInput(text);
              setError('');
            }}
            valid={input ? isValidEmail(input) : undefined}
            keyboardType="email-address"
            autoCapitalize="none"
            autoCorrect={false}
            autoComplete="email"
            autoFocus
            onSubmitEditing={submit}
          />
          <MessageBox error={error} />
          <Button label="Send the links" busy={busy} wide onPress={submit} />
        </View>
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.md },
});
