import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { View, type ViewInstance, type ViewProps } from 'react-native';

/** While on, nothing inside can be reached by a screen reader or the keyboard. */
export function InertView({ on, children, ...rest }: ViewProps & { on: boolean; children: ReactNode }) {
  const view = useRef<ViewInstance>(null);
  useLayoutEffect(() => {
    (view.current as unknown as HTMLElement).inert = on;
  }, [on]);
  return (
    <View {...rest} ref={view} aria-hidden={on || undefined}>
      {children}
    </View>
  );
}
