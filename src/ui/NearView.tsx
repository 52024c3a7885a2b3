import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useNearView } from './useNearView';

export type NearViewProps = {
  /** The room it keeps until its content is there. */
  height?: number;
  /** How far outside the view it begins already. */
  ahead?: number;
  /** Drawn anew under this name, it begins at the height it had: rows of a list come and go while it scrolls. */
  name?: string;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
};

const heights = new Map<string, number>();

/** Mounts its content when it comes near the view, and not a request or timer before. */
export function NearView({ height = 1, ahead, name, children, style }: NearViewProps) {
  const { ref, near } = useNearView(ahead);
  return (
    <View
      ref={ref}
      collapsable={false}
      onLayout={name && near ? ({ nativeEvent }) => heights.set(name, nativeEvent.layout.height) : undefined}
      style={[!near && { minHeight: (name && heights.get(name)) || height }, style]}
    >
      {near && children}
    </View>
  );
}
