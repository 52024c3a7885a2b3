import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useColors } from '../theme';

/** The background of a screen, with space for the status bar. */
export function ScreenContainer({
  background,
  children,
  style,
}: {
  /** Decoration behind the content, up to the screen's edges. */
  background?: ReactNode;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}) {
  const colors = useColors();
  const { top } = useSafeAreaInsets();
  return (
    <View style={[{ flex: 1, backgroundColor: colors.background, paddingTop: top }, style]}>
      {background}
      {children}
    </View>
  );
}
