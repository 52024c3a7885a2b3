import { StyleSheet, View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import Svg, { Path } from 'react-native-svg';
import { alpha, blendOver, useColors } from '../../theme';
import { BrandLogo } from '../../ui/BrandLogo';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { ROULETTE_SEGMENTS, SEGMENT_DEGREES, segmentAppearance } from './spin';

const RIM_WIDTH = 4;
/** Ratio of the hub's radius to the wheel's. */
const HUB_RATIO = 0.3;
const FIELD_GAP = 2;

const pointOnWheel = (center: number, radius: number, degrees: number) => {
  const angle = ((degrees - 90) * Math.PI) / 180;
  return `${(center + radius * Math.cos(angle)).toFixed(2)} ${(center + radius * Math.sin(angle)).toFixed(2)}`;
};

/** Returns the SVG path of a field; the first one is at the top. */
function field(size: number, index: number) {
  const center = size / 2;
  const [inner, outer] = [(size * HUB_RATIO) / 2, center - RIM_WIDTH];
  // Keeps the gaps between fields parallel from hub to rim.
  const edge = (radius: number) => SEGMENT_DEGREES / 2 - ((FIELD_GAP / radius) * 90) / Math.PI;
  const [from, to] = [
    (radius: number) => index * SEGMENT_DEGREES - edge(radius),
    (radius: number) => index * SEGMENT_DEGREES + edge(radius),
  ];
  return [
    `M ${pointOnWheel(center, inner, from(inner))}`,
    `L ${pointOnWheel(center, outer, from(outer))}`,
    `A ${outer} ${outer} 0 0 1 ${pointOnWheel(center, outer, to(outer))}`,
    `L ${pointOnWheel(center, inner, to(inner))}`,
    `A ${inner} ${inner} 0 0 0 ${pointOnWheel(center, inner, from(inner))}`,
    'Z',
  ].join(' ');
}

interface Props {
  size: number;
  /** In degrees, clockwise. */
  angle: SharedValue<number>;
  /** Field under the pointer, or null while spinning. */
  highlightedIndex: number | null;
}

/** Wheel with ten categories and a pointer above. */
export function RouletteWheel({ size, angle, highlightedIndex }: Props) {
  const colors = useColors();
  const rotationStyle = useAnimatedStyle(() => ({ transform: [{ rotate: `${angle.get()}deg` }] }));
  const segments = ROULETTE_SEGMENTS.map((key, index) => {
    const appearance = segmentAppearance(key, colors.primary);
    const background =
      index === highlightedIndex
        ? appearance.color
        : blendOver(alpha(appearance.color, 0.44), colors.dark ? colors.surface : '#101415');
    return {
      ...appearance,
      ground: background,
      ink: index === highlightedIndex ? colors.on(appearance.color) : '#ffffff',
    };
  });
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.box}>
      <Animated.View
        style={[
          { width: size, height: size, borderRadius: size / 2, borderColor: colors.line },
          styles.wheel,
          rotationStyle,
        ]}
      >
        <Svg width={size} height={size} style={StyleSheet.absoluteFill}>
          {segments.map(({ ground: background }, index) => (
            <Path key={index} d={field(size, index)} fill={background} />
          ))}
        </Svg>
        {segments.map(({ short, icon, ink }, index) => (
          <View
            key={index}
            style={[
              StyleSheet.absoluteFill,
              styles.spoke,
              { transform: [{ rotate: `${index * SEGMENT_DEGREES}deg` }] },
            ]}
          >
            <Icon name={icon} size={18} color={ink} />
            <View style={{ height: size * 0.25, width: size * 0.25, justifyContent: 'center' }}>
              <Text
                variant="over"
                color={ink}
                numberOfLines={2}
                center
                allowFontScaling={false}
                style={styles.name}
              >
                {short}
              </Text>
            </View>
          </View>
        ))}
      </Animated.View>
      <View style={[styles.hub, { backgroundColor: colors.surface, borderColor: colors.line }]}>
        <BrandLogo size={34} />
      </View>
      <View style={[styles.pointer, { borderTopColor: colors.text }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  // Clip the rotating corners, which would make the page scrollable.
  box: { alignItems: 'center', justifyContent: 'center', paddingTop: 12, overflow: 'hidden' },
  wheel: { borderWidth: 1 },
  spoke: { alignItems: 'center', paddingTop: 14, gap: 2 },
  name: { transform: [{ rotate: '-90deg' }], fontSize: 11, letterSpacing: 0.2 },
  hub: {
    position: 'absolute',
    marginTop: 12,
    width: 64,
    height: 64,
    top: '50%',
    transform: [{ translateY: -38 }],
    borderRadius: 32,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pointer: {
    position: 'absolute',
    top: 0,
    width: 0,
    height: 0,
    borderLeftWidth: 14,
    borderRightWidth: 14,
    borderTopWidth: 22,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
  },
});
