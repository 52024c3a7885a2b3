// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { RADIUS, useColors } from '../../theme';

/** The container of placeholder shapes. Announces the loading content to screen readers. */
export function SkeletonPanel({
  label,
  style,
  children,
}: {
  label: string;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}) {
  const colors = useColors();
  return (
    <View
      accessible
      role="progressbar"
      aria-label={label}
      style={[{ borderRadius: RADIUS.glass, backgroundColor: colors.surface }, style]}
    >
      {children}
    </View>
  );
}
