import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { IconButton } from '../../ui/IconButton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import type { Thread } from '../thread/thread';

const MOST_FACES = 3;

interface Props {
  title: string;
  thread: Thread;
  /** How many are in the room. */
  people: number;
  /** Missing for a guest. */
  ownName?: string;
  onClose: () => void;
}

/** Whoever wrote last, the latest first. The room itself knows nobody by name. */
function lastWriters({ messages, writers }: Thread, most: number) {
  const ids = [
    ...new Set(
      messages
        .slice(-100)
        .map(({ sender_id }) => sender_id)
        .reverse(),
    ),
  ];
  return ids
    .flatMap((id) => writers[id] ?? [])
    .slice(0, most)
    .map(({ name, avatar_url }) => ({ name, url: avatar_url }));
}

/** Whose room it is, and how many are in it. */
export function RoomHeader({ title, thread, people, ownName, onClose }: Props) {
  const roles = useRoles();
  const isAlone = people === 1 && !!ownName;
  const faces = isAlone
    ? [{ name: ownName, url: thread.writers[thread.me ?? '']?.avatar_url }]
    : lastWriters(thread, Math.min(people, MOST_FACES));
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
              <AvatarStack people={faces} size={24} ground={roles.surface} fallback="?" />
              <Text variant="caption" numberOfLines={1} style={styles.count}>
                {isAlone ? (
                  ownName
                ) : (
                  <>
                    <Text variant="caption" color="text" style={styles.heavy}>
                      {people}
                    </Text>
                    {' vibing now'}
                    {faces.length === MOST_FACES && people > MOST_FACES && ` +${people - MOST_FACES}`}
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
  // As high while nobody is counted yet.
  people: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 28 },
  count: { flexShrink: 1, fontWeight: '600', fontVariant: ['tabular-nums'] },
  heavy: { fontWeight: '800' },
});
