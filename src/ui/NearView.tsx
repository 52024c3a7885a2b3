import { type ReactNode, useEffect } from 'react';
import { View } from 'react-native';
import { useNearView } from './useNearView';

export type NearViewProps = {
  /** The room it keeps until its content is there. */
  height?: number;
  /** How far outside the view it begins already. */
  ahead?: number;
  /** Drawn anew under this name, it has its content from the start: rows of a list come and go while it scrolls. */
  name?: string;
  children: ReactNode;
};

const drawn = new Set<string>();

/** Mounts its content when it comes near the view, and not a request or timer before. */
export function NearView({ height = 1, ahead, name, children }: NearViewProps) {
  const { ref, near } = useNearView(ahead, !!name);
  const isDrawn = near || (!!name && drawn.has(name));
  useEffect(() => {
    if (name && isDrawn) drawn.add(name);
  }, [name, isDrawn]);
  return (
    // At the end of a strip, a view without a width lies a fraction of a pixel outside, and never comes into view.
    <View ref={ref} collapsable={false} style={!isDrawn && { minHeight: height, minWidth: 1 }}>
      {isDrawn && children}
    </View>
  );
}
