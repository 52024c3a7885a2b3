import { RefreshControl, type RefreshControlProps } from 'react-native';
import { useColors } from '../theme';

/** Pull-to-refresh in the theme's colours, for the `refreshControl` prop of lists. */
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
