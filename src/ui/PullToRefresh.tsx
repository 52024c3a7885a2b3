import { RefreshControl, type RefreshControlProps } from 'react-native';
import { useColors } from '../theme';

/** The `refreshControl` of lists and pages. */
export function PullToRefresh(props: RefreshControlProps) {
  const colors = useColors();
  return (
    <RefreshControl
      tintColor={colors.primary}
      colors={[colors.primary]}
      progressBackgroundColor={colors.surface}
      {...props}
    />
  );
}
