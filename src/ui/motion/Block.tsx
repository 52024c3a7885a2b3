import type { StyleProp, ViewStyle } from 'react-native';
import { alpha, useColors } from '../../theme';
import { MotionView } from './MotionView';
import { useShimmer } from './useShimmer';

/** A single placeholder shape of a loading page. */
export function Block({ primary, style }: { primary?: string; style?: StyleProp<ViewStyle> }) {
  const colors = useColors();
  const shimmer = useShimmer();
  return (
    <MotionView
      style={[{ borderRadius: 8, backgroundColor: alpha(primary ?? colors.primary, 0.15) }, style, shimmer]}
    />
  );
}
