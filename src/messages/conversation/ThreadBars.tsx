import { StyleSheet, View } from 'react-native';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { Thread } from './thread';

/** Why there is nothing to write, or only little: it stays in sight while the messages scroll. */
export function ThreadBar({ icon, text, isBad }: { icon: string; text: string; isBad?: boolean }) {
  const roles = useRoles();
  const ink = isBad ? roles.ink(roles.danger) : 'muted';
  return (
    <View role="status" style={[styles.bar, { backgroundColor: roles.fill }]}>
      <Icon name={icon} size={15} color={ink} />
      <Text variant="caption" color={ink} style={styles.text}>
        {text}
      </Text>
    </View>
  );
}

/** Above the input: the lines are used up, or somebody was turned away. */
export function LimitBar({ thread: { request, isLocked, partner } }: { thread: Thread }) {
  if (request === 'declined')
    return <ThreadBar isBad icon="x-circle" text="Request declined — messaging blocked." />;
  if (request !== 'pending' || !isLocked) return null;
  const name = partner.username || 'Raroz';
  return (
    <ThreadBar
      icon="lock"
      text={`3 messages sent — waiting for @${name} to accept before you can send more.`}
    />
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: GUTTER,
    paddingVertical: 10,
  },
  text: { flex: 1 },
});
