import { type ReactNode, useEffect } from 'react';
import { View } from 'react-native';
import { useIsNearViewport } from './useIsNearViewport';

export type MountNearViewportProps = {
  /** The room it keeps until its content is there. */
  height?: number;
  /** How far outside the view it begins already. */
  margin?: number;
  /** Drawn anew under this name, it has its content from the start: rows of a list come and go while it scrolls. */
  name?: string;
  children: ReactNode;
};

const drawn = new Set<string>();

/** Mounts its content when it comes near the view, and not a request or timer before. */
export function MountNearViewport({ height = 1, margin, name, children }: MountNearViewportProps) {
  const { ref, near: isNear } = useIsNearViewport(margin, !!name);
  const isMounted = isNear || (!!name && drawn.has(name));
  useEffect(() => {
    if (name && isMounted) drawn.add(name);
  }, [name, isMounted]);
  return (
    // At the end of a strip, a view without a width lies a fraction of a pixel outside, and never comes into view.
    <View ref={ref} collapsable={false} style={!isMounted && { minHeight: height, minWidth: 1 }}>
      {isMounted && children}
    </View>
  );
}
