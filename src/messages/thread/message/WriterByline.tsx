/*
 * Lays out one line of writer details for a room message: name, verified icon, role badge and pin
 * badge, each shown only when it applies. Own messages align right, others start where the bubble
 * does, beyond the writer's picture. The pin badge doesn't depend on the writer, so it can appear
 * while the profile is still missing.
 */
import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { Text } from '../../../ui/Text';
import type { MessageWriter } from '../thread';

/**
 * Also part of the left padding below, so a different picture size moves the name along with it.
 */
export const WRITER_PICTURE_SIZE = 28;

interface Props {
  /** Undefined for own messages and while the profile loads. */
  writer?: MessageWriter;
  isMine: boolean;
  isPinned?: boolean;
}

/**
 * Writer's name and pin icon above a room message. Hidden from screen readers, because the message's label
 * contains them.
 */
export function WriterByline({ writer, isMine, isPinned }: Props) {
  const colors = useColors();
  const warning = colors.softInk(colors.warning);
  // There is one role badge at most: a writer who is both host and moderator is shown as "Host"
  // with the star.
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

/**
 * The left padding for others adds up the gutter, the picture's 28, a small gap and 4 more. The
 * name can shrink, so a long one is cut off before it pushes the badges out.
 */
const styles = StyleSheet.create({
  // Fixed height, so that a name that loads later doesn't shift the layout.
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
