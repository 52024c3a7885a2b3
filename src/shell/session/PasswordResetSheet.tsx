import { useRef, useState } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { backendServices } from '../../core/backend/backendClient';
import { useBusy } from '../../core/hooks/useBusy';
import { DeviceSync } from '../../data/kit/deviceSync';
import { NotificationService } from '../../data/notifications/notificationService';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { isValidPassword } from './accountRules';
import { isUnreachable, passwordRefusal } from './authErrors';
import { MessageBox } from './MessageBox';
import { pendingPasswordReset } from './mailLink';
import { useAuth } from './useAuth';

/** Asks for a new password after the user has opened a recovery link. */
export default function PasswordResetSheet({ onDone }: { onDone: () => void }) {
  const [done, setDone] = useState(false);
  return (
    <Sheet
      kind="dialog"
      width={358}
      header={null}
      label={done ? 'Password updated' : 'Set a new password'}
      closeOnBackdrop={false}
      onClose={onDone}
    >
      {done ? (
        <View style={styles.page}>
          <Head
            icon="check"
            title="Password updated"
            description="You're all set — you're signed in with your new password."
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
  const [confirmation, setConfirmation] = useState('');
  const [isPasswordVisible, setPasswordVisible] = useState(false);
  const [busy, startWork, endWork] = useBusy();
  const [error, setError] = useState('');
  const second = useRef<TextInputInstance>(null);
  /** Password whose request got no response. It may have been stored. */
  const unconfirmedPassword = useRef('');

  const submit = async () => {
    setError('');
    if (!isValidPassword(password)) return setError('Password must be at least 6 characters.');
    if (confirmation !== password) return setError('Passwords do not match.');
    if (!startWork()) return;
    const response = await backendServices()
      .then(({ auth }) => auth.updateUser({ password }))
      .catch((error) => ({ error }));
    endWork();
    const { error } = response;
    const isStored = !error || (error.code === 'same_password' && unconfirmedPassword.current === password);
    if (!isStored) {
      if (isUnreachable(error)) unconfirmedPassword.current = password;
      return setError(passwordRefusal(error));
    }
    // Many users close the page now, without tapping "Continue".
    pendingPasswordReset.set(null);
    DeviceSync.broadcastPasswordChange();
    // The backend sends notifications only to devices with a valid session, so register this one again.
    if (user) void NotificationService.registerForPush(user.id);
    onStored();
  };

  const field = {
    secureTextEntry: true,
    isRevealed: isPasswordVisible,
    autoCapitalize: 'none',
    autoComplete: 'new-password',
  } as const;
  return (
    <View style={styles.page}>
      <Head icon="lock" title="Set a new password" description="Choose a new password for your account." />
      <TextField
        {...field}
        label="New password"
        value={password}
        onChangeText={setPassword}
        onRevealedChange={setPasswordVisible}
        submitBehavior="submit"
        onSubmitEditing={() => second.current?.focus()}
      />
      <TextField
        {...field}
        ref={second}
        label="Confirm new password"
        value={confirmation}
        onChangeText={setConfirmation}
        onSubmitEditing={submit}
      />
      <MessageBox error={error} />
      <Button label="Update password" busy={busy} onPress={submit} wide />
      <Button kind="ghost" label="Cancel" onPress={onCancel} />
    </View>
  );
}

function Head({ icon, title, description }: { icon: string; title: string; description: string }) {
  const colors = useColors();
  return (
    <View style={styles.head}>
      <View style={[styles.disc, { backgroundColor: colors.tint }]}>
        <Icon name={icon} size={24} color={colors.primaryInk} />
      </View>
      <Text variant="cardTitle" center accessibilityRole="header">
        {title}
      </Text>
      <Text variant="cardBody" color="muted" center>
        {description}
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
