import type { StyleProp, ViewStyle } from 'react-native';
import { alpha, useRoles } from '../../theme';
import { MotionView } from './MotionView';
import { useShimmer } from './useShimmer';

/** One shape of a page that is still loading. */
export function Block({ primary, style }: { primary?: string; style?: StyleProp<ViewStyle> }) {
  const roles = useRoles();
  const shimmer = useShimmer();
  return (
    <MotionView
      style={[{ borderRadius: 8, backgroundColor: alpha(primary ?? roles.primary, 0.15) }, style, shimmer]}
    />
  );
}
