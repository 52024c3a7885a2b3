import type { StyleProp, ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { alpha, useRoles } from '../../theme';
import { useShimmer } from './useShimmer';

/** One shape of a page that is still loading. */
export function Block({ primary, style }: { primary?: string; style?: StyleProp<ViewStyle> }) {
  const roles = useRoles();
  const shimmer = useShimmer();
  return (
    <Animated.View
      style={[{ borderRadius: 8, backgroundColor: alpha(primary ?? roles.primary, 0.15) }, style, shimmer]}
    />
  );
}
