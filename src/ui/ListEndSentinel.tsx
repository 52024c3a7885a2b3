import { useEffect, useEffectEvent } from 'react';
import { View } from 'react-native';
import { useIsNearViewport } from './useIsNearViewport';

/** Stands behind a list inside a page, and tells once when its end comes near the view. */
export function ListEndSentinel({ onNear }: { onNear: () => void }) {
  const { ref, near: isNear } = useIsNearViewport();
  const notify = useEffectEvent(onNear);
  useEffect(() => {
    if (isNear) notify();
  }, [isNear]);
  return <View ref={ref} collapsable={false} style={{ height: 1 }} />;
}
