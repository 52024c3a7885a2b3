import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { Text } from '../../../ui/Text';
import type { MessageWriter } from '../thread';

/** The face beside the bubbles that a name stands over. */
export const WRITER_PICTURE_SIZE = 28;

interface Props {
  /** Missing over one's own, and while their name is still asked for. */
  writer?: MessageWriter;
  isMine: boolean;
  isPinned?: boolean;
}

/** Over a message in a room: who wrote it, and whether it is pinned. Screen readers hear it with the message. */
export function WriterByline({ writer, isMine, isPinned }: Props) {
  const colors = useColors();
  const warning = colors.softInk(colors.warning);
  return (
    <View aria-hidden style={[styles.line, isMine ? styles.mine : styles.theirs]}>
      {!!writer && (
        <Text variant="label" color="primaryInk" numberOfLines={1} style={styles.name}>
          {writer.name}
        </Text>
      )}
      {writer?.isVerified && <Icon name="check-circle" size={12} color="primaryInk" />}
      {(writer?.isHost || writer?.isModerator) && (
        <View style={[styles.mark, { backgroundColor: colors.soft(colors.warning) }]}>
          <Icon name={writer.isHost ? 'star' : 'shield'} size={11} color={warning} />
          <Text variant="small" color={warning} style={styles.heavy}>
            {writer.isHost ? 'Host' : 'Moderator'}
          </Text>
        </View>
      )}
      {isPinned && (
        <View style={[styles.mark, { backgroundColor: colors.tint }]}>
          <Icon name="bookmark" size={11} color="primaryInk" />
          <Text variant="small" color="primaryInk" style={styles.heavy}>
            Pinned
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  // As high without a name: one that comes later moves nothing.
  line: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 18, marginTop: 9 },
  theirs: { paddingLeft: GUTTER + WRITER_PICTURE_SIZE + SPACING.sm + 4, paddingRight: GUTTER },
  mine: { justifyContent: 'flex-end', paddingRight: GUTTER + 4 },
  name: { flexShrink: 1 },
  mark: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 18,
    paddingHorizontal: 6,
    borderRadius: 6,
  },
  heavy: { fontWeight: '700' },
});
