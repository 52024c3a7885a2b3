import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../Button';
import { ListEndSentinel } from '../ListEndSentinel';
import { ListStates, type LoadState } from '../ListStates';
import { Text } from '../Text';
import { EditableRow, type RowContent } from './EditableRow';
import { EmptyListMessage } from './EmptyListMessage';
import { RowFormSheet, type RowFormSheetProps } from './RowFormSheet';
import type { RowEditor } from './useRowEditor';

/** Rows rendered at first, and added each time the user scrolls near the end. */
const ROWS_PER_BATCH = 40;

interface EditableListProps<R> {
  title: string;
  /** The rows and their state, as returned by `useRead`. */
  list: { state: LoadState; value?: R[]; reload: () => void };
  /** The rows of `list` in another order. */
  rows?: R[];
  editor: RowEditor;
  contentOf: (row: R) => RowContent;
  /** False if rows can only be added and removed. */
  canEdit?: boolean;
  /** Label of the button that opens the form for a new row. */
  add: string;
  /** Props of the form's sheet. */
  sheet: Omit<RowFormSheetProps, 'editor'>;
  /** A quieter add button, for lists that are rarely changed. */
  isQuiet?: boolean;
  /** An emoji and a line of text, shown if the list is empty. */
  empty?: readonly [emoji: string, message: string];
  /** Buttons next to the add button. */
  actions?: ReactNode;
  /** Content between the header and the rows. */
  top?: ReactNode;
}

/**
 * A list that an organising team edits: rows can be added, changed and removed. Existing rows stay visible
 * while it reloads.
 */
export function EditableList<R extends { id: string }>({
  title,
  list,
  rows = list.value ?? [],
  editor,
  contentOf,
  canEdit = true,
  add,
  sheet,
  isQuiet,
  empty,
  actions,
  top,
}: EditableListProps<R>) {
  const [renderedCount, setRenderedCount] = useState(ROWS_PER_BATCH);
  const { edit, remove, removing } = editor;
  return (
    <View>
      <View style={styles.head}>
        <Text variant="row" role="heading" style={styles.title}>
          {title}
          {list.value && <Text variant="row" color="muted" style={styles.count}>{` (${rows.length})`}</Text>}
        </Text>
        <View style={styles.actions}>
          {actions}
          <Button kind={isQuiet ? 'smallQuiet' : 'smallSoft'} icon="plus" label={add} onPress={editor.add} />
        </View>
      </View>
      {top}
      <ListStates
        state={list.state}
        label={title}
        onRetry={list.reload}
        empty={empty ? <EmptyListMessage emoji={empty[0]} message={empty[1]} /> : null}
      >
        {rows.length > 0 && (
          <View role="list" aria-label={title}>
            {rows.slice(0, renderedCount).map((row) => (
              <EditableRow
                key={row.id}
                row={row}
                contentOf={contentOf}
                onEdit={canEdit ? edit : undefined}
                onRemove={remove}
                isRemoving={removing === row.id}
              />
            ))}
            {renderedCount < rows.length && (
              <ListEndSentinel
                key={renderedCount}
                onNear={() => setRenderedCount(renderedCount + ROWS_PER_BATCH)}
              />
            )}
          </View>
        )}
      </ListStates>
      <RowFormSheet editor={editor} {...sheet} />
    </View>
  );
}

const styles = StyleSheet.create({
  head: {
    minHeight: 52,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    justifyContent: 'space-between',
    columnGap: SPACING.sm,
    rowGap: SPACING.xs,
    paddingVertical: SPACING.sm,
  },
  title: { flexShrink: 1, fontWeight: '800' },
  count: { fontWeight: '500' },
  actions: { flexDirection: 'row', gap: SPACING.sm, marginLeft: 'auto' },
});
