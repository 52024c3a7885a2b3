/*
 * Shows a paged list in a FlatList and picks what fills it from `state` and the number of rows.
 * With rows present, a failed load adds only a notice below the header, so the cached rows stay
 * readable. Without rows, the body becomes the empty state, a full error with a retry, or a
 * skeleton. The caller supplies the data, the texts and the row renderer; `reload`, `refresh` and
 * `more` carry retry, pull and scrolling back to it.
 */
import type { ReactElement, ReactNode } from 'react';
import { FlatList, type FlatListProps, StyleSheet, View } from 'react-native';
import type { PagedList } from '../data/kit/usePages';
import { COLUMN_WIDTH, GUTTER, PAGE_BOTTOM_SPACE, SPACING } from '../theme';
import { EmptyState, type EmptyStateProps } from '../ui/EmptyState';
import { ErrorState } from '../ui/ErrorState';
import { InlineError } from '../ui/InlineError';
import { PullToRefresh } from '../ui/PullToRefresh';
import { SkeletonRows } from '../ui/Skeleton';

interface Props<T extends object>
  extends Pick<FlatListProps<T>, 'extraData' | 'keyExtractor' | 'renderItem'> {
  /**
   * Takes just these parts of a PagedList, so that a caller can also pass a filtered or merged
   * result built by hand.
   */
  list: Pick<PagedList<T>, 'rows' | 'state' | 'isRefreshing'> &
    Record<'reload' | 'refresh' | 'more', () => void>;
  header: ReactNode;
  empty: Pick<EmptyStateProps, 'icon' | 'title' | 'message' | 'action'>;
  /** Errors for an empty list and for a list that only shows cached rows. */
  failed: { all: string; newer: string };
  loading: { count: number; avatar: number };
}

/** List with offline cache and separate states for "could not be loaded" and "empty". */
export function OfflineList<T extends object>({
  list,
  header,
  empty,
  failed,
  loading,
  ...listProps
}: Props<T>): ReactElement {
  const { rows, state, isRefreshing, reload, refresh, more } = list;
  // Separates a failure over cached rows from a failure with nothing to show. It also holds back
  // `more` while the list is empty, since reaching the end of no rows shouldn't ask for a further
  // page.
  const hasSome = rows.length > 0;
  // `listProps` is spread first so that the props set below win.
  return (
    <FlatList
      {...listProps}
      data={rows}
      onEndReached={hasSome ? more : undefined}
      ListHeaderComponent={
        <View style={styles.head}>
          {header}
          {state === 'error' && hasSome && (
            <InlineError title={failed.newer} onRetry={reload} style={styles.notice} />
          )}
        </View>
      }
      ListEmptyComponent={
        state === 'ready' || hasSome ? (
          <EmptyState {...empty} />
        ) : state === 'error' ? (
          <ErrorState title={failed.all} message="Check your connection and try again." onRetry={reload} />
        ) : (
          <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
            <SkeletonRows {...loading} />
          </View>
        )
      }
      refreshControl={<PullToRefresh refreshing={isRefreshing} onRefresh={refresh} />}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      showsVerticalScrollIndicator={false}
      style={styles.list}
      contentContainerStyle={styles.column}
    />
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  column: {
    width: '100%',
    maxWidth: COLUMN_WIDTH.feed,
    alignSelf: 'center',
    paddingBottom: PAGE_BOTTOM_SPACE,
  },
  head: { paddingTop: SPACING.sm, paddingBottom: SPACING.sm, gap: SPACING.sm },
  notice: { marginHorizontal: GUTTER },
  loading: { padding: GUTTER },
});
