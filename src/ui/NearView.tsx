import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useNearView } from './useNearView';

export type NearViewProps = {
  /** The room it keeps until its content is there. */
  height?: number;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/** Mounts its content when it comes near the view, and not a request or timer before. */
export function NearView({ height = 1, children, style }: NearViewProps) {
  const { ref, near } = useNearView();
  return (
    <View ref={ref} collapsable={false} style={[!near && { minHeight: height }, style]}>
      {near && children}
    </View>
  );
}
