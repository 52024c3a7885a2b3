import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { layers } from '../../ui/overlay/layers';
import { useIsAppActive } from '../../ui/useIsAppActive';
import { useIsNearViewport } from '../../ui/useIsNearViewport';

/** The parent counts as visible once it is 80 pixels inside the viewport. */
const VISIBLE_MARGIN = -80;

const isCovered = () => layers.get().some(({ modal, covers, leaving }) => (modal || covers) && !leaving);

/** Calls `onSeen` once, when its parent becomes visible. */
export function OnFirstVisible({ onSeen }: { onSeen: () => void }) {
  const covered = useSyncExternalStore(layers.watch, isCovered, isCovered);
  const isInFront = useIsAppActive();
  return !covered && isInFront && <VisibilityWatcher onSeen={onSeen} />;
}

function VisibilityWatcher({ onSeen }: { onSeen: () => void }) {
  const { ref, isNear: isVisible } = useIsNearViewport(VISIBLE_MARGIN);
  const notifySeen = useEffectEvent(onSeen);
  useEffect(() => {
    if (isVisible) notifySeen();
  }, [isVisible]);
  return (
    <View ref={ref} collapsable={false} style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }} />
  );
}
