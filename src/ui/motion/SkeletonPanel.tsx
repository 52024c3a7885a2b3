// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
'use no memo';

import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { RADIUS, useColors } from '../../theme';

/** The ground that loading shapes lie on; a screen reader hears what is loading. */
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
