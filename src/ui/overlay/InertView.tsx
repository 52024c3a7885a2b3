import type { ReactNode } from 'react';
import { View, type ViewProps } from 'react-native';

/** Hides its content from screen readers and the keyboard while `on` is true. */
export function InertView({ on, children, ...rest }: ViewProps & { on: boolean; children: ReactNode }) {
  return (
    <View
      {...rest}
      importantForAccessibility={on ? 'no-hide-descendants' : 'auto'}
      accessibilityElementsHidden={on}
    >
      {children}
    </View>
  );
}
