/*
 * Shows the first few rows of a paged list and, once opened, all the rows loaded so far. Opening
 * also mounts a sentinel at the end that asks the list for more while rows are still outstanding.
 * Loading, error and empty states are left to a wrapper around the rows.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PagedList } from '../../data/kit/usePages';
import { SPACING } from '../../theme';
import { ListEndSentinel } from '../../ui/ListEndSentinel';
import { ListStates } from '../../ui/ListStates';
import { SeeMoreButton } from '../../ui/SeeMoreButton';
import { Skeleton } from '../../ui/Skeleton';

interface Props<T extends object> {
  list: PagedList<T>;
  /** Name of the list in its error message. */
  label: string;
  empty: ReactNode;
  /** Number of rows shown while collapsed. */
  first?: number;
  /** Labels of the expand and collapse buttons. */
  toggleLabels?: [more: string, less: string];
  /**
   * Called straight from a map over the rows, so the element it returns needs a key of its own.
   */
  renderRow: (row: T) => ReactNode;
}

/** List that expands on tap and then loads more while scrolling. */
export function ExpandableList<T extends object>({
  list,
  label,
  empty,
  first = 3,
  toggleLabels,
  renderRow,
}: Props<T>) {
  // Closing only cuts the view back to the first rows. The loaded ones stay in the list, so
  // opening again shows them at once.
  const [isOpen, setOpen] = useState(false);
  // The sentinel is keyed by the number of loaded rows, so each page that arrives mounts a new one
  // that can fire again. It goes away once that number reaches the total. The button counts from
  // the total, not from what is loaded: 10 in all with 3 shown gives 7 hidden.
  const { rows, total, state } = list;
  return (
    <View style={styles.list}>
      <ListStates
        state={state}
        label={label}
        onRetry={list.reload}
        empty={empty}
        skeleton={
          <View style={styles.list}>
            {[0, 1, 2].map((row) => (
              <Skeleton key={row} height={70} radius={18} />
            ))}
          </View>
        }
      >
        {(isOpen ? rows : rows.slice(0, first)).map(renderRow)}
      </ListStates>
      {isOpen && rows.length < total && <ListEndSentinel key={rows.length} onNear={list.more} />}
      <SeeMoreButton
        hiddenCount={total - first}
        isOpen={isOpen}
        onToggle={() => setOpen(!isOpen)}
        labels={toggleLabels}
      />
    </View>
  );
}

const styles = StyleSheet.create({ list: { gap: SPACING.sm } });
