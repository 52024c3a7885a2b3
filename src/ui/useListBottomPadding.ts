import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { SPACING } from '../theme';

/** Returns the padding below the last row of a list in a sheet, which clears the system navigation bar. */
export const useListBottomPadding = () => ({
  paddingBottom: Math.max(useSafeAreaInsets().bottom, SPACING.xl),
});
