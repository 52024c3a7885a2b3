import type { StyleProp, ViewStyle } from 'react-native';
import { alpha, useColors } from '../../theme';
import { MotionView } from './MotionView';
import { useShimmer } from './useShimmer';

/** One shape of a page that is still loading. */
export function Block({ primary, style }: { primary?: string; style?: StyleProp<ViewStyle> }) {
  const colors = useColors();
  const shimmer = useShimmer();
  return (
    <MotionView
      style={[{ borderRadius: 8, backgroundColor: alpha(primary ?? colors.primary, 0.15) }, style, shimmer]}
    />
  );
}
