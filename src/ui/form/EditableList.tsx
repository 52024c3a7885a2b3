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

/** Drawn at once; the rest as the reader comes near. */
const ROWS_PER_BATCH = 40;

interface EditableListProps<R> {
  title: string;
  /** As `useRead` answers it. */
  list: { state: LoadState; value?: R[]; reload: () => void };
  /** The rows in another order than they were read. */
  rows?: R[];
  editor: RowEditor;
  contentOf: (row: R) => RowContent;
  /** False where rows stay as they are. */
  canEdit?: boolean;
  /** The button that opens the form, and the form's own words. */
  add: string;
  sheet: Omit<RowFormSheetProps, 'editor'>;
  /** For a list that is filled once, beside one that is filled all night. */
  isQuiet?: boolean;
  /** An emoji over one line. */
  empty?: readonly [emoji: string, line: string];
  /** Beside the button that adds. */
  actions?: ReactNode;
  /** Between the head and the rows. */
  top?: ReactNode;
}

/** What a team keeps about its event: rows to add, change and remove. They stay where they are while they are read anew. */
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
