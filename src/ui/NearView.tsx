import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useNearView } from './useNearView';

export type NearViewProps = {
  /** The room it keeps until its content is there. */
  height?: number;
  /** How far outside the view it begins already. */
  ahead?: number;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/** Mounts its content when it comes near the view, and not a request or timer before. */
export function NearView({ height = 1, ahead, children, style }: NearViewProps) {
  const { ref, near } = useNearView(ahead);
  return (
    <View ref={ref} collapsable={false} style={[!near && { minHeight: height }, style]}>
      {near && children}
    </View>
  );
}
