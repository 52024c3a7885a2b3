import { Fragment, memo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { isEqual } from '../../core/isEqual';
import { alpha, GUTTER, useColors } from '../../theme';
import { IconButton } from '../IconButton';
import { Text } from '../Text';

type Falsy = false | '' | null | undefined;
/** Muted by default. "strong" marks the main detail, "accent" a person or category. */
type TextPart = string | { text: string; tone: 'strong' | 'accent' } | Falsy;

/** The content of a row. Empty parts are skipped together with their separator. */
export interface RowContent {
  title: string;
  /** Replaces the title in the buttons' labels, if several rows have the same title. */
  name?: string;
  /** Colour of a dot before the title. */
  dot?: string;
  /** Content after the title. */
  mark?: ReactNode;
  lines?: TextPart[][];
  /** Shown in full below the other lines. */
  note?: string | null;
  /** Content before the buttons. */
  end?: ReactNode;
  /** Highlights the row while the item is live. */
  isLive?: boolean;
}

interface EditableRowProps<R> {
  row: R;
  contentOf: (row: R) => RowContent;
  onEdit?: (row: R) => void;
  onRemove: (row: R) => void;
  isRemoving: boolean;
}

const hasText = (part: TextPart) => !!part && (typeof part === 'string' || !!part.text);

function Line({ parts }: { parts: TextPart[] }) {
  const visibleParts = parts.filter(hasText) as Exclude<TextPart, Falsy>[];
  if (!visibleParts.length) return null;
  return (
    <Text variant="caption" numberOfLines={2}>
      {visibleParts.map((part, index) => {
        const { text, tone } = typeof part === 'string' ? { text: part, tone: null } : part;
        return (
          <Fragment key={index}>
            {index > 0 && ' · '}
            <Text
              variant="caption"
              color={tone === 'strong' ? 'text' : tone === 'accent' ? 'primaryInk' : 'muted'}
              style={tone === 'strong' && styles.strong}
            >
              {text}
            </Text>
          </Fragment>
        );
      })}
    </Text>
  );
}

function EditableRowView<R>({ row, contentOf, onEdit, onRemove, isRemoving }: EditableRowProps<R>) {
  const colors = useColors();
  const { title, name = title, dot, mark, lines = [], note, end, isLive } = contentOf(row);
  return (
    <View role="listitem" style={[styles.row, isLive && { backgroundColor: alpha(colors.danger, 0.09) }]}>
      <View style={[styles.content, { borderTopColor: colors.line }]}>
        <View style={styles.words}>
          <View style={styles.title}>
            {dot && <View style={[styles.dot, { backgroundColor: dot, borderColor: colors.muted }]} />}
            <Text variant="row" numberOfLines={2} style={styles.name}>
              {title}
            </Text>
            {mark}
          </View>
          {lines.map((parts, index) => (
            <Line key={index} parts={parts} />
          ))}
          {!!note && (
            <Text variant="caption" color="text" style={styles.plain}>
              {note}
            </Text>
          )}
        </View>
        <View style={styles.buttons}>
          {end}
          {onEdit && (
            <IconButton
              kind="plain"
              icon="edit-2"
              iconSize={18}
              color={colors.muted}
              label={`Edit ${name}`}
              onPress={() => onEdit(row)}
            />
          )}
          <IconButton
            kind="plain"
            icon="trash-2"
            iconSize={18}
            color={colors.ink(colors.danger)}
            label={`Remove ${name}`}
            busy={isRemoving}
            onPress={() => onRemove(row)}
          />
        </View>
      </View>
    </View>
  );
}

/**
 * A row of an `EditableList`. Memoised by content, so that reloading the list re-renders only changed rows.
 */
export const EditableRow = memo(
  EditableRowView,
  (a, b) =>
    a.contentOf === b.contentOf &&
    a.onEdit === b.onEdit &&
    a.onRemove === b.onRemove &&
    a.isRemoving === b.isRemoving &&
    isEqual(a.row, b.row),
) as typeof EditableRowView;

const styles = StyleSheet.create({
  row: { marginHorizontal: -GUTTER, paddingHorizontal: GUTTER },
  content: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingVertical: 9,
    borderTopWidth: 1,
  },
  words: { flex: 1, minWidth: 0, gap: 1 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flexShrink: 1 },
  // The border keeps a black dot visible on the dark theme.
  dot: { width: 10, height: 10, borderRadius: 5, borderWidth: 1 },
  strong: { fontWeight: '700' },
  plain: { fontWeight: '500' },
  // Aligns the icons, not their larger touch areas, with the right edge of the page's content.
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 4, marginRight: -12 },
});
