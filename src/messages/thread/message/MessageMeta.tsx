/*
 * Shows the time of a message and, for own messages, how far it has got. deliveryStatusOf turns
 * the sending state and two timestamps into an icon with a label, and MessageMeta draws it beside
 * the time.
 */
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../../ui/Icon';
import { Text } from '../../../ui/Text';
import { fmtTime } from '../list/messageDates';
import type { ThreadMessage } from '../thread';

interface DeliveryStatus {
  icon: string;
  label: string;
  /** Shows a double tick. */
  twice?: boolean;
}

/**
 * Returns icon and label for the delivery status of an own message; undefined for stored room messages, which
 * have none.
 */
export function deliveryStatusOf({
  sending,
  read_at,
  delivered_at,
}: ThreadMessage): DeliveryStatus | undefined {
  // Comes first, as a failed message also has sending set and would otherwise show the clock.
  if (sending === 'failed') return { icon: 'alert-circle', label: 'not sent' };
  // undefined and null differ here: undefined means that no delivery is tracked, while null goes
  // on to the clock below.
  if (!sending && delivered_at === undefined) return;
  if (sending || !delivered_at) return { icon: 'clock', label: 'sending' };
  return read_at ? { icon: 'check', label: 'read', twice: true } : { icon: 'check', label: 'delivered' };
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
  // Messages of others show the time only.
  const deliveryStatus = isMine ? deliveryStatusOf(message) : undefined;
  return (
    <View style={styles.meta}>
      <Text variant="small" color={color}>
        {fmtTime(message.created_at)}
      </Text>
      {deliveryStatus && (
        <View role="img" aria-label={deliveryStatus.label} style={styles.way}>
          <Icon name={deliveryStatus.icon} size={13} color={color} />
          {deliveryStatus.twice && (
            <Icon name={deliveryStatus.icon} size={13} color={color} style={styles.second} />
          )}
        </View>
      )}
    </View>
  );
}

/**
 * The second tick moves 8 back over the first, so two icons of 13 take up 18.
 */
const styles = StyleSheet.create({
  meta: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-end', gap: 4 },
  way: { flexDirection: 'row' },
  second: { marginLeft: -8 },
});
