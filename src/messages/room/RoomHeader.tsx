/*
 * Shows the title of a room, how many people are in it and a close button. Someone who is alone
 * there sees their own picture and name instead of a count.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { SPACING } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { IconButton } from '../../ui/IconButton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import type { Thread } from '../thread/thread';

interface Props {
  title: string;
  /**
   * Read only for the picture of the signed-in user.
   */
  thread: Thread;
  /** Number of users in the room. */
  people: number;
  /** Undefined for signed-out users. */
  ownName?: string;
  onClose: () => void;
}

export function RoomHeader({ title, thread, people, ownName, onClose }: Props) {
  // A count of one is taken to be the signed-in user. A signed-out visitor has no ownName and
  // therefore sees the number 1, not a name.
  const isAlone = people === 1 && !!ownName;
  // With zero people the dot and the text are left out, but their row stays, so the header doesn't
  // jump when the first count arrives.
  return (
    <View style={styles.header}>
      <View style={styles.text}>
        <Text variant="sheetTitle" numberOfLines={1}>
          {title}
        </Text>
        <View style={styles.people}>
          {people > 0 && (
            <>
              <StatusDot status="live" />
              {isAlone && (
                <Avatar name={ownName} url={thread.writers[thread.me ?? '']?.avatar_url} size={24} />
              )}
              <Text variant="caption" numberOfLines={1} style={styles.count}>
                {isAlone ? (
                  ownName
                ) : (
                  <>
                    <Text variant="caption" color="text" style={styles.heavy}>
                      {groupThousands(people)}
                    </Text>
                    {' vibing now'}
                  </>
                )}
              </Text>
            </>
          )}
        </View>
      </View>
      <IconButton kind="plain" icon="x" iconSize={24} label="Close" onPress={onClose} />
    </View>
  );
}

/**
 * Digits of equal width keep the text from shifting as the count changes, and flexShrink lets a
 * long name be cut off within the row.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: SPACING.sm,
    paddingTop: SPACING.lg,
    paddingBottom: 10,
    paddingLeft: SPACING.lg,
    paddingRight: SPACING.sm,
  },
  text: { flex: 1, minWidth: 0, gap: 4 },
  // Reserves the height until the count is known.
  people: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 28 },
  count: { flexShrink: 1, fontWeight: '600', fontVariant: ['tabular-nums'] },
  heavy: { fontWeight: '800' },
});
