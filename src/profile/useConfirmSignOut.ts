import { useBusy } from '../core/hooks/useBusy';
import { pendingPrivacyChange } from '../core/store/pendingPrivacyChange';
import { storage } from '../core/store/storage';
import { readCheckinQueue } from '../data/events/door/checkinQueue';
import { unsentKey } from '../data/kit/unsentKey';
import { unsentIdentityKey } from '../shell/identity/useUnsentIdentityChange';
import { useAuth } from '../shell/session/useAuth';
import { showConfirm } from '../ui/overlay/prompts';

export function useConfirmSignOut() {
  const { user, signOut } = useAuth();
  const [leaving, startLeaving, endLeaving] = useBusy();
  const leave = async () => {
    const hasEntries = async (key: string) => (await storage.keys(key)).length > 0;
    const isUnsent =
      user &&
      ((await hasEntries(unsentKey(user.id, ''))) ||
        (await hasEntries(unsentIdentityKey(user.id))) ||
        (await readCheckinQueue(storage)).some(({ userId }) => userId === user.id));
    // After sign-out, a pending switch to ghost mode can't be sent.
    const isStillVisible = user && (await pendingPrivacyChange.isPending(user.id));
    const state = isStillVisible
      ? 'You are not hidden yet: others still see you until you sign in here again. Connect before you sign out.'
      : isUnsent
        ? 'Something of yours is not sent yet. It waits on this device until you sign in here again.'
        : 'You can come back any time.';
    const isConfirmed = await showConfirm({
      title: 'Sign out?',
      // Shows the email address, so that users notice a typo before they sign out.
      message: user?.email ? `${state} You sign in with ${user.email}.` : state,
      action: 'Sign out',
    });
    if (!isConfirmed) return;
    if (!startLeaving()) return;
    await signOut();
    endLeaving();
  };
  return { leaving, leave };
}
