import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { SPACING } from '../theme';

/** The room below the last row of a list that fills a sheet: it ends above the phone's own buttons. */
export const useListBottomPadding = () => ({
  paddingBottom: Math.max(useSafeAreaInsets().bottom, SPACING.xl),
});
