import type { StyleProp, ViewStyle } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { BlockManager } from '../../data/people/blockManager';
import { useAuth } from '../../shell/session/useAuth';
import { Button } from '../../ui/Button';
import { useAim } from '../../ui/useAim';

interface Props {
  userId: string;
  name?: string | null;
  style?: StyleProp<ViewStyle>;
}

/** Takes a block back. */
export function UnblockButton({ userId, name, style }: Props) {
  const viewerId = useAuth().user?.id;
  const [isBusy, startWork, endWork] = useBusy();
  const isMeant = useAim(userId);
  const unblock = async () => {
    if (!viewerId || !isMeant() || !startWork()) return;
    const isDone = await BlockManager.unblock(viewerId, userId);
    endWork();
    if (!isDone) return tell('Could not unblock. Try again.', 'error');
    tell(`@${name || 'user'} is not blocked any more`, 'success');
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
