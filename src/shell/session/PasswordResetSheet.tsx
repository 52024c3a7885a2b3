import { useRef, useState } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { backendServices } from '../../core/backend/backendClient';
import { useBusy } from '../../core/hooks/useBusy';
import { OwnDevices } from '../../data/kit/ownDevices';
import { NotificationService } from '../../data/notifications/notificationService';
import { SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { isPassword } from './accountRules';
import { MessageBox } from './MessageBox';
import { unfinishedReset } from './mailLink';
import { isUnreachable, passwordRefusal } from './problems';
import { useAuth } from './useAuth';

/** Somebody who came through a reset mail chooses a new password. */
export default function PasswordResetSheet({ onDone }: { onDone: () => void }) {
  const [done, setDone] = useState(false);
  return (
    <Sheet
      kind="dialog"
      width={358}
      header={null}
      label={done ? 'Password updated' : 'Set a new password'}
      closeOnVeil={false}
      onClose={onDone}
    >
      {done ? (
        <View style={styles.page}>
          <Head
            icon="check"
            title="Password updated"
            line="You're all set — you're signed in with your new password."
          />
          <Button label="Continue" onPress={onDone} wide />
        </View>
      ) : (
        <NewPassword onStored={() => setDone(true)} onCancel={onDone} />
      )}
    </Sheet>
  );
}

function NewPassword({ onStored, onCancel }: { onStored: () => void; onCancel: () => void }) {
  const { user } = useAuth();
  const [password, setPassword] = useState('');
  const [again, setAgain] = useState('');
  const [shown, setShown] = useState(false);
  const [busy, startWork, endWork] = useBusy();
  const [error, setError] = useState('');
  const second = useRef<TextInputInstance>(null);
  /** Sent, but no answer came: it may be stored. */
  const unanswered = useRef('');

  const submit = async () => {
    setError('');
    if (!isPassword(password)) return setError('Password must be at least 6 characters.');
    if (again !== password) return setError('Passwords do not match.');
    if (!startWork()) return;
    const answer = await backendServices()
      .then(({ auth }) => auth.updateUser({ password }))
      .catch((error) => ({ error }));
    endWork();
    const { error } = answer;
    const isStored = !error || (error.code === 'same_password' && unanswered.current === password);
    if (!isStored) {
      if (isUnreachable(error)) unanswered.current = password;
      return setError(passwordRefusal(error));
    }
    // Many close the page now, without "Continue".
    unfinishedReset.note(null);
    OwnDevices.tellPassword();
    // The backend sends nothing to phones of ended sign-ins; this one goes on.
    if (user) void NotificationService.registerForPush(user.id);
    onStored();
  };

  const field = {
    secureTextEntry: true,
    shown,
    autoCapitalize: 'none',
    autoComplete: 'new-password',
  } as const;
  return (
    <View style={styles.page}>
      <Head icon="lock" title="Set a new password" line="Choose a new password for your account." />
      <TextField
        {...field}
        label="New password"
        value={password}
        onChangeText={setPassword}
        onShownChange={setShown}
        submitBehavior="submit"
        onSubmitEditing={() => second.current?.focus()}
      />
      <TextField
        {...field}
        ref={second}
        label="Confirm new password"
        value={again}
        onChangeText={setAgain}
        onSubmitEditing={submit}
      />
      <MessageBox error={error} />
      <Button label="Update password" busy={busy} onPress={submit} wide />
      <Button kind="ghost" label="Cancel" onPress={onCancel} />
    </View>
  );
}

function Head({ icon, title, line }: { icon: string; title: string; line: string }) {
  const roles = useRoles();
  return (
    <View style={styles.head}>
      <View style={[styles.disc, { backgroundColor: roles.tint }]}>
        <Icon name={icon} size={24} color={roles.primaryInk} />
      </View>
      <Text variant="cardTitle" center accessibilityRole="header">
        {title}
      </Text>
      <Text variant="cardBody" color="muted" center>
        {line}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.md, paddingTop: 24 },
  head: { alignItems: 'center', gap: SPACING.sm },
  disc: {
    width: 52,
    height: 52,
    borderRadius: 26,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: 6,
  },
});
