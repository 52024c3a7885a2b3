/*
 * Gives the settings two rows, one to sign out and one to delete the account. Deletion runs in a
 * fixed order: choose between now and later, ask for confirmation, send the request as part of
 * signing out, then clear the data on the device. Both rows are disabled while either action runs,
 * so the two cannot overlap.
 */
import { View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { feature } from '../../core/settings/features';
import { groupThousands } from '../../core/text/numbers';
import { showToast } from '../../core/toast';
import { MonetizationService } from '../../data/economy/monetizationService';
import { useRead } from '../../data/kit/useRead';
import { AccountDeletion, DELETION_GRACE_DAYS } from '../../data/people/accountDeletion';
import { useAuth } from '../../shell/session/useAuth';
import { useColors } from '../../theme';
import { ListRow } from '../../ui/ListRow';
import { showConfirm } from '../../ui/overlay/prompts';
import { useConfirmSignOut } from '../useConfirmSignOut';

/**
 * Begins with a space because it is appended to the message of either variant.
 */
const KEPT_MESSAGES_TEXT =
  ' Messages that others received from you stay with them until they are 30 days old, without your name.';

const DELETE_NOW_TEXTS = {
  title: 'Delete account permanently',
  message:
    'Permanently delete your account? This erases your profile, posts, reels, messages and media, and cancels your coming events, lifts and open bookings. This cannot be undone.',
  action: 'Delete forever',
};

/** Used if the last sign-in was long ago: another person may be using the phone. */
const DELETE_LATER_TEXTS = {
  title: 'Delete account',
  message: `Your profile is hidden and your coming events, places at events, lifts and open bookings are cancelled now. Everything is erased in ${DELETION_GRACE_DAYS} days, unless you sign in before then and keep your account. To erase it at once, sign out and in again first.`,
  action: 'Delete',
};

/** Returns what the user loses with the account: " Your 250 coins and 40 diamonds go too." */
function useDeletionLossText(userId = '') {
  // Without a user id, or with gifting switched off, no balances are requested and the loss text
  // stays empty.
  const { value } = useRead(userId, async () =>
    userId && feature('gifting') ? MonetizationService.getBalances(userId) : null,
  );
  // Counts that are 0 or missing are dropped. Diamonds can be fractions and are rounded down
  // first, so 250 coins and 0.8 diamonds give " Your 250 coins go too."
  const parts = [
    [value?.coins, 'coins'] as const,
    [Math.floor(value?.diamonds ?? 0), 'diamonds'] as const,
  ].flatMap(([count, name]) => (count ? `${groupThousands(count)} ${name}` : []));
  return parts.length ? ` Your ${parts.join(' and ')} go too.` : '';
}

export function AccountActions() {
  const colors = useColors();
  const { user, signOut } = useAuth();
  const { leaving, leave } = useConfirmSignOut();
  const [deleting, startDeleting, endDeleting] = useBusy();
  // Read when the rows appear and not on the press, so the dialog need not wait for it. Until the
  // balances are there, the text is empty.
  const loss = useDeletionLossText(user?.id);
  const danger = colors.ink(colors.danger);

  const remove = async () => {
    if (!user) return;
    // Decided once, before the dialog, and used again for the request: what is carried out is what
    // the user confirmed, however long the dialog stays open.
    const isImmediate = AccountDeletion.isImmediate(user);
    const texts = isImmediate ? DELETE_NOW_TEXTS : DELETE_LATER_TEXTS;
    const isConfirmed = await showConfirm({
      ...texts,
      message: texts.message + KEPT_MESSAGES_TEXT + loss,
      icon: 'trash-2',
      danger: true,
    });
    if (!isConfirmed) return;
    // Comes after the confirmation, so cancelling leaves nothing to release. A false result ends
    // the attempt before anything is sent.
    if (!startDeleting()) return;
    // The request is handed over as a callback, so signOut decides when it runs. An empty result
    // counts as failure: the rows are released and the data on the device is kept.
    const end = await signOut(() => AccountDeletion.request(user.id, isImmediate));
    if (!end) {
      endDeleting();
      showToast('Your account was not deleted. Check your connection and try again.', 'error');
      return;
    }
    await AccountDeletion.clearDeviceData(user.id);
    // The result "erased" gets the message of a finished deletion, any other one that of a
    // deletion still to come.
    if (end === 'erased') showToast('Your account and data have been permanently deleted.', 'success');
    else
      showToast(
        `Deletion requested — your account has been deactivated and will be erased. Sign in within ${DELETION_GRACE_DAYS} days to keep it.`,
        'info',
      );
  };
  return (
    <View>
      <ListRow
        icon="log-out"
        title="Sign out"
        color={danger}
        disabled={leaving || deleting}
        onPress={leave}
      />
      <ListRow
        icon="trash-2"
        title={deleting ? 'Deleting account…' : 'Delete account'}
        color={danger}
        disabled={leaving || deleting}
        onPress={remove}
        hasDivider
      />
    </View>
  );
}
