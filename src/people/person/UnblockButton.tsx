/*
 * Asks for confirmation, removes the block and reports the result in a toast. The viewer comes
 * from the session, not from a prop, so callers pass only the blocked person.
 */
import type { StyleProp, ViewStyle } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { BlockManager } from '../../data/people/blockManager';
import { useAuth } from '../../shell/session/useAuth';
import { Button } from '../../ui/Button';
import { showConfirm } from '../../ui/overlay/prompts';

interface Props {
  userId: string;
  name?: string | null;
  style?: StyleProp<ViewStyle>;
}

/**
 * Unblocks a person after a confirmation: if they are in incognito mode, the user can't find them to block
 * them again.
 */
export function UnblockButton({ userId, name, style }: Props) {
  const viewerId = useAuth().user?.id;
  const [isBusy, startWork, endWork] = useBusy();
  const unblock = async () => {
    if (!viewerId) return;
    const isConfirmed = await showConfirm({
      title: name ? `Unblock @${name}?` : 'Unblock them?',
      message: "You see each other again, and they can find you. They aren't told.",
      action: 'Unblock',
    });
    // Work starts after the confirmation, so cancelling leaves no busy state to clear. If
    // startWork returns false, no request is sent.
    if (!isConfirmed || !startWork()) return;
    const isDone = await BlockManager.unblock(viewerId, userId);
    // Comes before the result is checked, so that the button can be pressed again after a failure.
    endWork();
    if (!isDone) return showToast('Could not unblock. Try again.', 'error');
    showToast(`@${name || 'user'} is not blocked any more`, 'success');
  };
  return (
    <Button
      kind="smallOutline"
      label="Unblock"
      accessibilityLabel={name ? `Unblock @${name}` : 'Unblock'}
      busy={isBusy}
      onPress={unblock}
      style={style}
    />
  );
}
