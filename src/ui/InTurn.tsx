import { Children, type ReactNode, use } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { TurnContext, usePageTurn, useTurn } from '../core/hooks/inTurn';

/** A page whose late sections show from top to bottom: none comes in above another that somebody is about to tap. */
export function InTurn({ children, ...rest }: ViewProps) {
  const page = usePageTurn();
  return (
    <View {...rest}>
      {Children.map(children, (part, at) => (
        <TurnContext value={page.part(at)}>{part}</TurnContext>
      ))}
    </View>
  );
}

/** One late section among its neighbours: it is made ready while it waits. */
export function Turn({ at, children }: { at: number; children: ReactNode }) {
  const turn = use(TurnContext)?.part(at) ?? null;
  const isShown = useTurn(turn);
  if (!turn) return children;
  return (
    <TurnContext value={turn}>
      <View style={!isShown && styles.waiting}>{children}</View>
    </TurnContext>
  );
}

const styles = StyleSheet.create({ waiting: { display: 'none' } });
