import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { View, type ViewInstance, type ViewProps } from 'react-native';

/** Hides its content from screen readers and the keyboard while `on` is true. */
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
