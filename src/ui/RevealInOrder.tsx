import { Children, type ReactNode, use } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { RevealOrderContext, useIsRevealed, usePageRevealOrder } from '../core/hooks/revealOrder';

/**
 * Shows lazily loaded sections from top to bottom, so that none pushes down another one that the user is
 * about to tap.
 */
export function RevealInOrder({ children, ...rest }: ViewProps) {
  const revealOrder = usePageRevealOrder();
  return (
    <View {...rest}>
      {Children.map(children, (section, index) => (
        <RevealOrderContext value={revealOrder.childAt(index)}>{section}</RevealOrderContext>
      ))}
    </View>
  );
}

/** One section of a `RevealInOrder` page. It renders hidden until its turn. */
export function RevealItem({ at, children }: { at: number; children: ReactNode }) {
  const position = use(RevealOrderContext)?.childAt(at) ?? null;
  const isRevealed = useIsRevealed(position);
  if (!position) return children;
  return (
    <RevealOrderContext value={position}>
      <View style={!isRevealed && styles.waiting}>{children}</View>
    </RevealOrderContext>
  );
}

const styles = StyleSheet.create({ waiting: { display: 'none' } });
