import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { InlineError } from './InlineError';
import { SkeletonRows } from './Skeleton';
import { Text } from './Text';

export type LoadState = 'loading' | 'ready' | 'error';

export type ListStatesProps = {
  state: LoadState;
  /** A line of text, or a complete `EmptyState`. */
  empty: ReactNode;
  /** Name of the list in the error message: "Echoes". */
  label?: string;
  onRetry?: () => void;
  /** Placeholder while loading. Default: rows with avatars. */
  skeleton?: ReactNode;
  children?: ReactNode;
};

/** A list, or its loading, empty or error state. Existing rows stay visible while it reloads. */
export function ListStates({
  state,
  empty,
  label = 'This list',
  onRetry,
  skeleton,
  children,
}: ListStatesProps) {
  const hasRows = Children.toArray(children).length > 0;
  const hasFailed = state === 'error';
  // Keep the list mounted next to the error: its rows may contain typed text.
  return (
    <>
      {hasFailed && <InlineError title={`${label} unavailable`} onRetry={onRetry} />}
      {hasRows ? children : !hasFailed && <ListPlaceholder {...{ state, empty, skeleton }} />}
    </>
  );
}

function ListPlaceholder({ state, empty, skeleton }: Pick<ListStatesProps, 'state' | 'empty' | 'skeleton'>) {
  if (state === 'loading') {
    return (
      <View role="status" aria-busy aria-label="Loading">
        {skeleton ?? <SkeletonRows />}
      </View>
    );
  }
  return typeof empty === 'string' ? (
    <Text variant="cardBody" color="muted" center style={styles.empty}>
      {empty}
    </Text>
  ) : (
    empty
  );
}

const styles = StyleSheet.create({ empty: { paddingVertical: 20 } });
