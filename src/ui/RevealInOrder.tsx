import { Children, type ReactNode, use } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { RevealOrderContext, useIsRevealed, usePageRevealOrder } from '../core/hooks/revealOrder';

/** A page whose late sections show from top to bottom: none comes in above another that somebody is about to tap. */
export function RevealInOrder({ children, ...rest }: ViewProps) {
  const revealOrder = usePageRevealOrder();
  return (
    <View {...rest}>
      {Children.map(children, (section, index) => (
        <RevealOrderContext value={revealOrder.part(index)}>{section}</RevealOrderContext>
      ))}
    </View>
  );
}

/** One late section among its neighbours: it is made ready while it waits. */
export function RevealItem({ at, children }: { at: number; children: ReactNode }) {
  const position = use(RevealOrderContext)?.part(at) ?? null;
  const isRevealed = useIsRevealed(position);
  if (!position) return children;
  return (
    <RevealOrderContext value={position}>
      <View style={!isRevealed && styles.waiting}>{children}</View>
    </RevealOrderContext>
  );
}

const styles = StyleSheet.create({ waiting: { display: 'none' } });
