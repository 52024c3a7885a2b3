import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useRoles } from '../theme';

/** A screen's ground, below the status bar. */
export function Page({
  background,
  children,
  style,
}: {
  /** Drawn behind everything, up to the edges: the soft lights. */
  background?: ReactNode;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}) {
  const roles = useRoles();
  const { top } = useSafeAreaInsets();
  return (
    <View style={[{ flex: 1, backgroundColor: roles.background, paddingTop: top }, style]}>
      {background}
      {children}
    </View>
  );
}
