/*
 * Returns a function that asks the user to confirm and then starts hiding them. Without a
 * signed-in user it returns false and shows no dialog.
 */
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { showConfirm } from '../../ui/overlay/prompts';

/** Asks for confirmation, then runs "Disappear now". Returns whether the user confirmed. */
export function useDisappear() {
  const { user } = useAuth();
  const { disappear } = useIdentity();
  return async () => {
    if (!user) return false;
    const isConfirmed = await showConfirm({
      title: 'Disappear now?',
      message:
        "You'll instantly go invisible: switched to Ghost, hidden from discovery, and removed from every live 'here now' list. Events that you host still name you, and the team of one you go to reads your name on its guest list. You can turn yourself back on any time.",
      action: 'Disappear',
      icon: 'eye-off',
      danger: true,
    });
    // Not awaited: the caller gets true as soon as the user agrees, while disappear may still be
    // running.
    if (isConfirmed) void disappear();
    return isConfirmed;
  };
}
