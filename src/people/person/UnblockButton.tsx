import { useEffect, useRef } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { BlockManager } from '../../data/people/blockManager';
import { useAuth } from '../../shell/session/useAuth';
import { Button } from '../../ui/Button';

interface Props {
  userId: string;
  name?: string | null;
  style?: StyleProp<ViewStyle>;
}

const SLIP_MS = 600;
/** When somebody last left the list: the next one moves up under the finger, and a second tap isn't meant for them. */
let leftAt = Number.NEGATIVE_INFINITY;

/** Takes a block back. */
export function UnblockButton({ userId, name, style }: Props) {
  const viewerId = useAuth().user?.id;
  const [isBusy, startWork, endWork] = useBusy();
  const isPressed = useRef(false);
  useEffect(
    () => () => {
      if (isPressed.current) leftAt = performance.now();
    },
    [],
  );
  const unblock = async () => {
    if (!viewerId || performance.now() - leftAt < SLIP_MS) return;
    if (!startWork()) return;
    isPressed.current = true;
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
