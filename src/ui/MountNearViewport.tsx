import { type ReactNode, useEffect } from 'react';
import { View } from 'react-native';
import { useIsNearViewport } from './useIsNearViewport';

export type MountNearViewportProps = {
  /** Height of the placeholder. */
  height?: number;
  /** Distance from the viewport at which the content mounts. */
  margin?: number;
  /** Key of the list row. If the row's content was mounted before, it mounts again immediately. */
  name?: string;
  children: ReactNode;
};

const drawn = new Set<string>();

/** Mounts its content when it approaches the viewport, so that requests and timers start no earlier. */
export function MountNearViewport({ height = 1, margin, name, children }: MountNearViewportProps) {
  const { ref, isNear } = useIsNearViewport(margin, !!name);
  const isMounted = isNear || (!!name && drawn.has(name));
  useEffect(() => {
    if (name && isMounted) drawn.add(name);
  }, [name, isMounted]);
  return (
    // An empty view needs a width: at the end of a horizontal strip it would otherwise stay a fraction of a
    // pixel outside the viewport.
    <View ref={ref} collapsable={false} style={!isMounted && { minHeight: height, minWidth: 1 }}>
      {isMounted && children}
    </View>
  );
}
