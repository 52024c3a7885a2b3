/*
 * Draws the small footer under a message: its time and, on the user's own messages, an icon for
 * how far it has come. The icon and its label come from `wayOf`, which reads the sending and
 * receipt fields; `spoken` uses the same label.
 */
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../../ui/Icon';
import { Text } from '../../../ui/Text';
import type { ThreadMessage } from '../thread';
import { fmtTime } from './dates';

/** How far one's own message has come, and its sign. */
export function wayOf({ sending, read_at, delivered_at }: ThreadMessage) {
  // This has to be asked first: 'failed' is truthy too, so the next line would show it as still
  // sending.
  if (sending === 'failed') return { icon: 'alert-circle-outline', label: 'not sent' };
  if (sending || !delivered_at) return { icon: 'clock-outline', label: 'sending' };
  return read_at ? { icon: 'check-all', label: 'read' } : { icon: 'check', label: 'delivered' };
}

export function MessageMeta({
  message,
  isMine,
  color,
}: {
  message: ThreadMessage;
  isMine: boolean;
  color: string;
}) {
  const way = isMine && wayOf(message);
  return (
    <View style={styles.meta}>
      <Text variant="small" color={color}>
        {fmtTime(message.created_at)}
      </Text>
      {way && (
        <View role="img" aria-label={way.label}>
          <Icon material name={way.icon} size={14} color={color} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  meta: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-end', gap: 4 },
});
