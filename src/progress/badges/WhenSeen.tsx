import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { layers } from '../../ui/overlay/layers';
import { useAppInFront } from '../../ui/useAppInFront';
import { useNearView } from '../../ui/useNearView';

/** So much of what it stands in has come into the view. */
const WELL_IN = -80;

const isCovered = () => layers.get().some(({ modal, covers, leaving }) => (modal || covers) && !leaving);

/** Tells once that somebody has what it stands in before their eyes. */
export function WhenSeen({ onSeen }: { onSeen: () => void }) {
  const covered = useSyncExternalStore(layers.watch, isCovered, isCovered);
  const isInFront = useAppInFront();
  return !covered && isInFront && <Watch onSeen={onSeen} />;
}

function Watch({ onSeen }: { onSeen: () => void }) {
  const { ref, near } = useNearView(WELL_IN);
  const tell = useEffectEvent(onSeen);
  useEffect(() => {
    if (near) tell();
  }, [near]);
  return (
    <View ref={ref} collapsable={false} style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }} />
  );
}
