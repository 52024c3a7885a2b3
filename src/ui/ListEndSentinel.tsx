import { useEffect, useEffectEvent } from 'react';
import { View } from 'react-native';
import { useIsNearViewport } from './useIsNearViewport';

/** Placed after a list inside a page. Calls `onNear` once when it approaches the viewport. */
export function ListEndSentinel({ onNear }: { onNear: () => void }) {
  const { ref, isNear } = useIsNearViewport();
  const notify = useEffectEvent(onNear);
  useEffect(() => {
    if (isNear) notify();
  }, [isNear]);
  return <View ref={ref} collapsable={false} style={{ height: 1 }} />;
}
