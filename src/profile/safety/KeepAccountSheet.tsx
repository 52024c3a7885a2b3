/*
 * Dialog that has the user choose between keeping an account that is due for deletion and signing
 * out of it. It has no close button and ignores taps on the backdrop; any other request to close
 * counts as leaving and signs out. Keeping the account cancels the deletion, reloads the profile
 * and only then closes the dialog.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { longDate } from '../../core/time/dates';
import { DAY_MS, localDay } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { AccountDeletion, DELETION_GRACE_DAYS } from '../../data/people/accountDeletion';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';

/** Shown after signing in to an account that is waiting to be deleted; offers to keep it. */
export default function KeepAccountSheet({ onClose }: ScreenProps<'keepAccount'>) {
  const { user, profile, refreshProfile, signOut } = useAuth();
  // Names the button that shows progress. While it is set, both buttons are disabled.
  const [busy, setBusy] = useState<'keep' | 'leave' | null>(null);
  const deletionRequestedAt = profile?.deletion_requested_at;
  // Request time plus the grace period, in milliseconds. Without a request it is 0, which lies in
  // the past.
  const end = deletionRequestedAt ? Date.parse(deletionRequestedAt) + DELETION_GRACE_DAYS * DAY_MS : 0;
  // False once the end has passed or when there is no request; the texts then say "about to be
  // erased" instead of naming a day.
  const lastDay = useNow((now) => end > now.getTime() && longDate(localDay(end)));

  const keepAccount = async () => {
    if (!user) return;
    setBusy('keep');
    const isRestored = await AccountDeletion.cancel(user.id);
    // The loaded profile still carries the deletion request, so it is read again before the dialog
    // closes.
    if (isRestored) await refreshProfile();
    setBusy(null);
    // On failure the dialog stays open with its buttons enabled again, so that the user can retry.
    if (!isRestored)
      return showToast('Your account is still due to be erased. Connect and try again.', 'error');
    showToast(
      'Good to have you back. Your profile and your events are as they were. Lifts and bookings stay off, and your place at a full event may be taken: check your tickets.',
      'success',
      9000,
    );
    onClose();
  };
  /** Android: the back button signs out too, so the toast explains how to keep the account. */
  const leave = async () => {
    setBusy('leave');
    await signOut();
    // `lastDay` is the value from the render in which leaving began, so the date is still known
    // here even if signing out clears the profile.
    showToast(
      `You're signed out, and your account ${lastDay ? `is erased on ${lastDay}` : 'is about to be erased'}. To keep it, sign in and choose "Keep my account".`,
      'info',
      9000,
    );
  };
  return (
    <Sheet
      kind="dialog"
      title="Keep your account?"
      closeButton={false}
      closeOnBackdrop={false}
      onClose={() => void leave()}
    >
      <View style={styles.page}>
        <Text color="muted">
          You asked for it to be deleted. Your profile is hidden and your coming events are called off.{' '}
          {lastDay
            ? `What you posted before stays until ${lastDay}, when all of it is erased.`
            : 'What you posted before is about to be erased. Until then you can still keep it.'}
        </Text>
        <Button label="Keep my account" busy={busy === 'keep'} disabled={!!busy} wide onPress={keepAccount} />
        <Button
          kind="secondary"
          label="Delete it as planned"
          busy={busy === 'leave'}
          disabled={!!busy}
          wide
          onPress={leave}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.md },
});
