import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { InlineError } from './InlineError';
import { SkeletonRows } from './Skeleton';
import { Text } from './Text';

export type LoadState = 'loading' | 'ready' | 'error';

export type ListStatesProps = {
  state: LoadState;
  /** One line, or a whole `EmptyState`. */
  empty: ReactNode;
  /** What could not be loaded, as the row says it: "Echoes". */
  label?: string;
  onRetry?: () => void;
  /** The shape of what comes, when it is not rows of people. */
  skeleton?: ReactNode;
  children?: ReactNode;
};

/** A list, or what stands in its place. What is already there stays while it loads again. */
export function ListStates({
  state,
  empty,
  label = 'This list',
  onRetry,
  skeleton,
  children,
}: ListStatesProps) {
  const some = Children.toArray(children).length > 0;
  const hasFailed = state === 'error';
  // The list keeps its place beside the error: what is typed in it outlasts a reading that fails.
  return (
    <>
      {hasFailed && <InlineError title={`${label} unavailable`} onRetry={onRetry} />}
      {some ? children : !hasFailed && <ListPlaceholder {...{ state, empty, skeleton }} />}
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
