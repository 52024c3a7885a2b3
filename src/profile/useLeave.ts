import { useBusy } from '../core/hooks/useBusy';
import { hiding } from '../core/store/hiding';
import { storage } from '../core/store/storage';
import { readCheckinQueue } from '../data/events/door/checkinQueue';
import { unsentKey } from '../data/kit/unsentKey';
import { unsentMode } from '../shell/identity/useUnsentChoice';
import { useAuth } from '../shell/session/useAuth';
import { confirm } from '../ui/overlay/ask';

/** Signs out after a question. */
export function useLeave() {
  const { user, signOut } = useAuth();
  const [leaving, startLeaving, endLeaving] = useBusy();
  const leave = async () => {
    const waits = async (key: string) => (await storage.keys(key)).length > 0;
    const isUnsent =
      user &&
      ((await waits(unsentKey(user.id, ''))) ||
        (await waits(unsentMode(user.id))) ||
        (await readCheckinQueue(storage)).some(({ userId }) => userId === user.id));
    // Once they are signed out nobody tells the backend that they hide.
    const isSeen = user && (await hiding.isDue(user.id));
    const state = isSeen
      ? 'You are not hidden yet: others still see you until you sign in here again. Connect before you sign out.'
      : isUnsent
        ? 'Something of yours is not sent yet. It waits on this device until you sign in here again.'
        : 'You can come back any time.';
    const sure = await confirm({
      title: 'Sign out?',
      // Whoever mistyped it when signing up finds out here, while they can still read it.
      message: user?.email ? `${state} You sign in with ${user.email}.` : state,
      action: 'Sign out',
    });
    if (!sure) return;
    if (!startLeaving()) return;
    await signOut();
    endLeaving();
  };
  return { leaving, leave };
}
