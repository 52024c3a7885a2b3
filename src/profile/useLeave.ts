import { useState } from 'react';
import { useAuth } from '../shell/session/useAuth';
import { confirm } from '../ui/overlay/ask';

/** Signs out after a question. */
export function useLeave() {
  const { signOut } = useAuth();
  const [leaving, setLeaving] = useState(false);
  const leave = async () => {
    const sure = await confirm({
      title: 'Sign out?',
      message: 'You can come back any time.',
      action: 'Sign out',
    });
    if (!sure) return;
    setLeaving(true);
    await signOut();
    setLeaving(false);
  };
  return { leaving, leave };
}
