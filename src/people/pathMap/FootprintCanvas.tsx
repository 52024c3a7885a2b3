import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Line } from 'react-native-svg';
import type { LatLon } from '../../core/geo';
import type { PlannedStop } from '../../data/people/pathMap';
import { GOLD, RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { distinctPoints, layoutFootprint } from './footprint';
import { GlowDot } from './GlowDot';

const HEIGHT_RATIO = 0.45;
const CROSSING_SIZE = 10;
const GRID_POSITIONS = ['25%', '50%', '75%'];

interface Props {
  checkins: readonly PlannedStop[];
  /** False while loading. */
  isRead: boolean;
  /** Describes the displayed period. */
  label?: string;
  onIntersectionPress: (spot: LatLon) => void;
}

/** Map of the user's planned stops, connected by time; gold dots mark where the path crosses itself. */
export function FootprintCanvas({ checkins, isRead, label, onIntersectionPress }: Props) {
  const colors = useColors();
  const windowSize = useWindow();
  const [width, setWidth] = useState(0);
  const height = Math.round(windowSize.height * HEIGHT_RATIO);
  const { points, legs, crossings } = layoutFootprint(checkins, { width, height });
  return (
    <View
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[styles.canvas, { height, backgroundColor: colors.fill }]}
    >
      <Svg width="100%" height="100%" style={StyleSheet.absoluteFill}>
        {GRID_POSITIONS.flatMap((at) => [
          <Line key={`row ${at}`} x1="0" x2="100%" y1={at} y2={at} stroke={colors.line} />,
          <Line key={`column ${at}`} y1="0" y2="100%" x1={at} x2={at} stroke={colors.line} />,
        ])}
        {width > 0 &&
          legs.map(({ from, to }) => (
            <DashedPath key={to.id} x1={from.x} y1={from.y} x2={to.x} y2={to.y} color={colors.primary} />
          ))}
      </Svg>
      {!!label && (
        <Text variant="over" style={styles.label}>
          {label}
        </Text>
      )}
      <View style={styles.compass}>
        <Text variant="over">N</Text>
        <Icon name="navigation" size={16} color="muted" />
      </View>
      {width > 0 && (
        <>
          {points.map(({ id, x, y }) => (
            <GlowDot key={id} x={x} y={y} color={colors.primary} size={7} />
          ))}
          {distinctPoints(crossings, 2 * CROSSING_SIZE).map((point, index) => (
            <GlowDot
              key={index}
              x={point.x}
              y={point.y}
              gold
              color={GOLD}
              size={CROSSING_SIZE}
              label={`Meeting spot ${index + 1}`}
              onPress={() => onIntersectionPress(point)}
            />
          ))}
        </>
      )}
      {isRead && !points.length && (
        <View style={styles.empty}>
          <Icon name="map" size={34} color="muted" />
          <Text variant="row" center>
            No paths recorded yet
          </Text>
          <Text variant="caption" center>
            Check in to events to build your footprint
          </Text>
        </View>
      )}
    </View>
  );
}

interface DashedPathProps {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  color: string;
}

const DashedPath = ({ color, ...coordinates }: DashedPathProps) => (
  <Line {...coordinates} stroke={color} strokeWidth={2} strokeDasharray="6 5" opacity={0.55} />
);

const styles = StyleSheet.create({
  canvas: { overflow: 'hidden', borderRadius: RADIUS.card },
  compass: {
    position: 'absolute',
    top: SPACING.md,
    right: SPACING.md,
    alignItems: 'center',
    pointerEvents: 'none',
  },
  label: { position: 'absolute', top: SPACING.md, left: SPACING.md },
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: SPACING.sm, padding: SPACING.lg },
});
