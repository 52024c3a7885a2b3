import type { ReactNode } from 'react';
import { View, type ViewProps } from 'react-native';

/** Hides its content from screen readers and the keyboard while `isInert` is true. */
export function InertView({
  isInert,
  children,
  ...rest
}: ViewProps & { isInert: boolean; children: ReactNode }) {
  return (
    <View
      {...rest}
      importantForAccessibility={isInert ? 'no-hide-descendants' : 'auto'}
      accessibilityElementsHidden={isInert}
    >
      {children}
    </View>
  );
}
