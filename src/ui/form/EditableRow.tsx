import { Fragment, memo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { isSame } from '../../core/isSame';
import { alpha, GUTTER, useRoles } from '../../theme';
import { IconButton } from '../IconButton';
import { Text } from '../Text';

type Nothing = false | '' | null | undefined;
/** Quiet by itself; what one looks for is strong, whose or which kind it is stands out. */
type Part = string | { text: string; tone: 'strong' | 'accent' } | Nothing;

/** What a row says. Parts of a line that are missing leave no gap. */
export interface RowLook {
  title: string;
  /** What its buttons call it, where other rows have the same title. */
  name?: string;
  /** Before the title, and behind it. */
  dot?: string;
  mark?: ReactNode;
  lines?: Part[][];
  /** In full, below the rest. */
  note?: string | null;
  /** Before the buttons. */
  end?: ReactNode;
  /** It happens now: lit from edge to edge. */
  isLive?: boolean;
}

interface EditableRowProps<R> {
  row: R;
  look: (row: R) => RowLook;
  onEdit?: (row: R) => void;
  onRemove: (row: R) => void;
  isRemoving: boolean;
}

const isShown = (part: Part) => !!part && (typeof part === 'string' || !!part.text);

function Line({ parts }: { parts: Part[] }) {
  const shown = parts.filter(isShown) as Exclude<Part, Nothing>[];
  if (!shown.length) return null;
  return (
    <Text variant="caption" numberOfLines={2}>
      {shown.map((part, at) => {
        const { text, tone } = typeof part === 'string' ? { text: part, tone: null } : part;
        return (
          <Fragment key={at}>
            {at > 0 && ' · '}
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

function Drawn<R>({ row, look, onEdit, onRemove, isRemoving }: EditableRowProps<R>) {
  const roles = useRoles();
  const { title, name = title, dot, mark, lines = [], note, end, isLive } = look(row);
  return (
    <View role="listitem" style={[styles.row, isLive && { backgroundColor: alpha(roles.danger, 0.09) }]}>
      <View style={[styles.content, { borderTopColor: roles.line }]}>
        <View style={styles.words}>
          <View style={styles.title}>
            {dot && <View style={[styles.dot, { backgroundColor: dot, borderColor: roles.muted }]} />}
            <Text variant="row" numberOfLines={2} style={styles.name}>
              {title}
            </Text>
            {mark}
          </View>
          {lines.map((parts, at) => (
            <Line key={at} parts={parts} />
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
              color={roles.muted}
              label={`Edit ${name}`}
              onPress={() => onEdit(row)}
            />
          )}
          <IconButton
            kind="plain"
            icon="trash-2"
            iconSize={18}
            color={roles.ink(roles.danger)}
            label={`Remove ${name}`}
            busy={isRemoving}
            onPress={() => onRemove(row)}
          />
        </View>
      </View>
    </View>
  );
}

/** One row of a list that a team keeps. A list that was read anew draws only what has changed. */
export const EditableRow = memo(
  Drawn,
  (a, b) =>
    a.look === b.look &&
    a.onEdit === b.onEdit &&
    a.onRemove === b.onRemove &&
    a.isRemoving === b.isRemoving &&
    isSame(a.row, b.row),
) as typeof Drawn;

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
  // A team in black has one too.
  dot: { width: 10, height: 10, borderRadius: 5, borderWidth: 1 },
  strong: { fontWeight: '700' },
  plain: { fontWeight: '500' },
  // The icons end where the text column ends.
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 4, marginRight: -12 },
});
