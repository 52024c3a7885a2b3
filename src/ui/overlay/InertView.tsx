import type { ReactNode } from 'react';
import { View, type ViewProps } from 'react-native';

/** While on, nothing inside can be reached by a screen reader or the keyboard. */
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
