import { useBusy } from '../core/hooks/useBusy';
import { useAuth } from '../shell/session/useAuth';
import { confirm } from '../ui/overlay/ask';

/** Signs out after a question. */
export function useLeave() {
  const { signOut } = useAuth();
  const [leaving, startLeaving, endLeaving] = useBusy();
  const leave = async () => {
    const sure = await confirm({
      title: 'Sign out?',
      message: 'You can come back any time.',
      action: 'Sign out',
    });
    if (!sure) return;
    if (!startLeaving()) return;
    await signOut();
    endLeaving();
  };
  return { leaving, leave };
}
