import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { View, type ViewInstance, type ViewProps } from 'react-native';

/** Hides its content from screen readers and the keyboard while `isInert` is true. */
export function InertView({
  isInert,
  children,
  ...rest
}: ViewProps & { isInert: boolean; children: ReactNode }) {
  const view = useRef<ViewInstance>(null);
  useLayoutEffect(() => {
    (view.current as unknown as HTMLElement).inert = isInert;
  }, [isInert]);
  return (
    <View {...rest} ref={view} aria-hidden={isInert || undefined}>
      {children}
    </View>
  );
}
