import { View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { feature } from '../../core/settings/features';
import { tell } from '../../core/tell';
import { grouped } from '../../core/text/grouped';
import { MonetizationService } from '../../data/economy/monetizationService';
import { useRead } from '../../data/kit/useRead';
import { AccountEnd, REGRET_DAYS } from '../../data/people/accountEnd';
import { useAuth } from '../../shell/session/useAuth';
import { useRoles } from '../../theme';
import { ListRow } from '../../ui/ListRow';
import { confirm } from '../../ui/overlay/ask';
import { useLeave } from '../useLeave';

const AT_ONCE = {
  title: 'Delete account permanently',
  message:
    'Permanently delete your account? This erases your profile, posts, reels, messages and media, and cancels your coming events, lifts and open bookings. This cannot be undone.',
  action: 'Delete forever',
};

/** For a sign-in that is older: somebody else may hold the phone. */
const LATER = {
  title: 'Delete account',
  message: `Your profile is hidden and your coming events, places at events, lifts and open bookings are cancelled now. Everything is erased in ${REGRET_DAYS} days, unless you sign in before then and keep your account. To erase it at once, sign out and in again first.`,
  action: 'Delete',
};

/** What was paid for or earned, and goes with the account: " Your 250 coins and 40 diamonds go too." */
function useLoss(userId = '') {
  const { value } = useRead(userId, async () =>
    userId && feature('gifting') ? MonetizationService.getBalances(userId) : null,
  );
  const parts = [
    [value?.coins, 'coins'] as const,
    [Math.floor(value?.diamonds ?? 0), 'diamonds'] as const,
  ].flatMap(([count, name]) => (count ? `${grouped(count)} ${name}` : []));
  return parts.length ? ` Your ${parts.join(' and ')} go too.` : '';
}

export function AccountActions() {
  const roles = useRoles();
  const { user, signOut } = useAuth();
  const { leaving, leave } = useLeave();
  const [deleting, startDeleting, endDeleting] = useBusy();
  const loss = useLoss(user?.id);
  const danger = roles.ink(roles.danger);

  const remove = async () => {
    if (!user) return;
    const isAtOnce = AccountEnd.isAtOnce(user);
    const words = isAtOnce ? AT_ONCE : LATER;
    const sure = await confirm({ ...words, message: words.message + loss, icon: 'trash-2', danger: true });
    if (!sure) return;
    if (!startDeleting()) return;
    const end = await signOut(() => AccountEnd.begin(user.id, isAtOnce));
    if (!end) {
      endDeleting();
      tell('Your account was not deleted. Check your connection and try again.', 'error');
      return;
    }
    await AccountEnd.forgetOnDevice(user.id);
    if (end === 'erased') tell('Your account and data have been permanently deleted.', 'success');
    else
      tell(
        `Deletion requested — your account has been deactivated and will be erased. Sign in within ${REGRET_DAYS} days to keep it.`,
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
        line
      />
    </View>
  );
}
