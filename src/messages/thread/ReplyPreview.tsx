/*
 * Shows above the input which message is being answered, with its writer, one line of its text and
 * a button to drop the reply.
 */
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { NO_TEXT_LABEL } from './message/ThreadContext';
import type { Thread, ThreadMessage } from './thread';

interface Props {
  /**
   * Just what is needed to name the writer, so a caller need not have a whole thread.
   */
  thread: Pick<Thread, 'me' | 'writers'>;
  /**
   * An empty body counts like a missing one, and both show `NO_TEXT_LABEL`.
   */
  message: ThreadMessage;
  onClear: () => void;
}

export function ReplyPreview({ thread: { me, writers }, message, onClear }: Props) {
  const colors = useColors();
  const name = message.sender_id === me ? 'yourself' : (writers[message.sender_id]?.name ?? 'Raroz');
  return (
    <View style={[styles.row, { borderTopColor: colors.line }]}>
      <View style={[styles.bar, { backgroundColor: colors.primary }]} />
      <View style={styles.text}>
        <Text variant="label" color="primaryInk" numberOfLines={1}>
          Replying to @{name}
        </Text>
        <Text variant="caption" numberOfLines={1}>
          {message.body || NO_TEXT_LABEL}
        </Text>
      </View>
      <IconButton kind="plain" icon="x" iconSize={18} label="Don't reply to this" onPress={onClear} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingLeft: GUTTER,
    paddingRight: 6,
    paddingTop: 8,
    borderTopWidth: 1,
  },
  bar: { alignSelf: 'stretch', width: 3, borderRadius: 2 },
  text: { flex: 1, minWidth: 0 },
});
