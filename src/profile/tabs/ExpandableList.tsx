import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Pages } from '../../data/kit/usePages';
import { SPACING } from '../../theme';
import { ListEndSentinel } from '../../ui/ListEndSentinel';
import { ListStates } from '../../ui/ListStates';
import { SeeMoreButton } from '../../ui/SeeMoreButton';
import { Skeleton } from '../../ui/Skeleton';

interface Props<T extends object> {
  list: Pages<T>;
  /** What it holds, as its failure names it. */
  label: string;
  empty: ReactNode;
  /** So many show before anybody asks for more. */
  first?: number;
  /** On the button that unfolds it. */
  toggleLabels?: [more: string, less: string];
  renderRow: (row: T) => ReactNode;
}

/** A list that unfolds, and then goes on as far as one scrolls. */
export function ExpandableList<T extends object>({
  list,
  label,
  empty,
  first = 3,
  toggleLabels,
  renderRow,
}: Props<T>) {
  const [isOpen, setOpen] = useState(false);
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
