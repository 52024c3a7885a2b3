import { useEffect, useEffectEvent } from 'react';
import { View } from 'react-native';
import { useNearView } from './useNearView';

/** Stands behind a list inside a page, and tells once when its end comes near the view. */
export function NearEnd({ onNear }: { onNear: () => void }) {
  const { ref, near } = useNearView();
  const tell = useEffectEvent(onNear);
  useEffect(() => {
    if (near) tell();
  }, [near]);
  return <View ref={ref} collapsable={false} style={{ height: 1 }} />;
}
