import { RefreshControl, type RefreshControlProps } from 'react-native';
import { useRoles } from '../theme';

/** The `refreshControl` of lists and pages: pulled down, they load anew. */
export function PullToRefresh(props: RefreshControlProps) {
  const roles = useRoles();
  return (
    <RefreshControl
      tintColor={roles.primary}
      colors={[roles.primary]}
      progressBackgroundColor={roles.surface}
      {...props}
    />
  );
}
