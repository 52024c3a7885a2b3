import { StyleSheet, View, type ViewStyle } from 'react-native';
import { thumb } from '../../core/text/thumb';
import type { Event } from '../../data/records';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { alpha, blendOver, on, SIGNAL_COLORS, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { getIcon } from './categoryIcons';

export const SUGGESTED_COLOR = '#ff9f1c';

export interface ScoutPinProps {
  event: Event;
  /** The viewer has planned this event. */
  isPlanned?: boolean;
  /** The event matches the viewer's interests or is busy. */
  isAutoPlanned?: boolean;
  /** Colour of the event if it isn't planned. */
  color?: string | null;
  onPress?: () => void;
}

const pinLabel = ({ event, isPlanned, isAutoPlanned }: ScoutPinProps) =>
  [event.title, isPlanned ? 'planned' : isAutoPlanned && 'auto planned'].filter(Boolean).join(', ');

/** Pin of one event. The selected pin is rendered by the same button, so that it keeps the keyboard focus. */
export function EventPin({ highlight, ...props }: ScoutPinProps & { highlight?: 'chosen' | 'pointed' }) {
  return (
    <PressableScale
      accessibilityLabel={pinLabel(props)}
      accessibilityState={{ selected: !!highlight }}
      hitSlop={5}
      onPress={props.onPress}
      style={styles.pin}
    >
      {highlight ? (
        <PinPicture {...props} size={highlight === 'pointed' ? 66 : 58} />
      ) : (
        <PinMarker {...props} />
      )}
    </PressableScale>
  );
}

function PinMarker({ event, isPlanned, isAutoPlanned, ...props }: ScoutPinProps) {
  const colors = useColors();
  const color = props.color || colors.primary;
  const solid = isPlanned ? SIGNAL_COLORS.success : isAutoPlanned ? SUGGESTED_COLOR : null;
  const background = solid ?? blendOver(alpha(color, 0.16), colors.surface);
  const edge = solid ?? blendOver(alpha(color, 0.7), colors.surface);
  return (
    <>
      <View style={[styles.tip, { backgroundColor: edge }]} />
      <View style={[styles.face, { backgroundColor: background, borderColor: edge }]}>
        <Icon
          name={getIcon(event.category)}
          material
          size={20}
          color={solid ? on(solid) : colors.ink(color)}
        />
      </View>
    </>
  );
}

function PinPicture({ event, isPlanned, size, ...props }: ScoutPinProps & { size: number }) {
  const colors = useColors();
  const picture = eventImageUrl(event);
  const color = props.color || colors.primary;
  return (
    <>
      <View style={[styles.tip, styles.largeTip]} />
      <View style={[styles.frame, { width: size, height: size }]}>
        {picture ? (
          <SmartImage source={thumb.thumbnail(picture)} style={styles.picture} />
        ) : (
          <View
            style={[
              styles.picture,
              styles.middle,
              { backgroundColor: blendOver(alpha(color, 0.3), '#0b0e0f') },
            ]}
          >
            <Icon name={getIcon(event.category)} material size={26} color="#ffffff" />
          </View>
        )}
      </View>
      {isPlanned && (
        <View style={styles.check}>
          <Icon name="check" size={13} color={on(SIGNAL_COLORS.success)} />
        </View>
      )}
    </>
  );
}

/** Pin for several nearby events. */
export function ClusterPin({ total, onPress }: { total: number; onPress: () => void }) {
  const colors = useColors();
  const size = total < 10 ? 40 : total < 100 ? 44 : 48;
  const circleStyle: ViewStyle = { width: size, height: size, borderRadius: size / 2 };
  return (
    <PressableScale
      accessibilityLabel={`${total} events here`}
      hitSlop={4}
      onPress={onPress}
      style={[styles.group, { backgroundColor: alpha(colors.text, 0.28), borderRadius: size }]}
    >
      <View style={[circleStyle, styles.middle, { backgroundColor: colors.text }]}>
        <Text variant={total < 1000 ? 'row' : 'small'} color={on(colors.text)} style={styles.total}>
          {total < 10_000 ? total : `${Math.floor(total / 1000)}k`}
        </Text>
      </View>
    </PressableScale>
  );
}

/** Pin of the viewer's own position. */
export function OwnPositionPin() {
  const { primary } = useColors();
  return (
    <View
      role="img"
      aria-label="You are here"
      style={[styles.disc, { backgroundColor: alpha(primary, 0.25) }]}
    >
      <View style={[styles.dot, { backgroundColor: primary }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  middle: { alignItems: 'center', justifyContent: 'center' },
  pin: { alignItems: 'center', paddingBottom: 7 },
  face: {
    width: 34,
    height: 34,
    borderRadius: 11,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  tip: {
    position: 'absolute',
    bottom: 2,
    width: 14,
    height: 14,
    borderRadius: 2,
    transform: [{ rotate: '45deg' }],
  },
  largeTip: { backgroundColor: '#ffffff' },
  frame: { padding: 3, borderRadius: 16, backgroundColor: '#ffffff' },
  picture: { flex: 1, borderRadius: 13, overflow: 'hidden' },
  check: {
    position: 'absolute',
    top: -8,
    right: -8,
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 2,
    borderColor: '#ffffff',
    backgroundColor: SIGNAL_COLORS.success,
    alignItems: 'center',
    justifyContent: 'center',
  },
  group: { padding: 4 },
  total: { fontWeight: '900', fontVariant: ['tabular-nums'] },
  disc: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 20, height: 20, borderRadius: 10, borderWidth: 3, borderColor: '#ffffff' },
});
