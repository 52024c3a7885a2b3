import { StyleSheet, View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import Svg, { Path } from 'react-native-svg';
import { alpha, over, useRoles } from '../../theme';
import { BrandLogo } from '../../ui/BrandLogo';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { ROULETTE_SEGMENTS, STEP, segmentLook } from './spin';

const RIM = 4;
/** The hub's share of the wheel. */
const HUB = 0.3;
const GAP = 2;

const point = (middle: number, radius: number, degrees: number) => {
  const angle = ((degrees - 90) * Math.PI) / 180;
  return `${(middle + radius * Math.cos(angle)).toFixed(2)} ${(middle + radius * Math.sin(angle)).toFixed(2)}`;
};

/** The outline of the field at the top, turned to its place. */
function field(size: number, at: number) {
  const middle = size / 2;
  const [inner, outer] = [(size * HUB) / 2, middle - RIM];
  // The gaps between fields are as wide at the hub as at the rim.
  const edge = (radius: number) => STEP / 2 - ((GAP / radius) * 90) / Math.PI;
  const [from, to] = [
    (radius: number) => at * STEP - edge(radius),
    (radius: number) => at * STEP + edge(radius),
  ];
  return [
    `M ${point(middle, inner, from(inner))}`,
    `L ${point(middle, outer, from(outer))}`,
    `A ${outer} ${outer} 0 0 1 ${point(middle, outer, to(outer))}`,
    `L ${point(middle, inner, to(inner))}`,
    `A ${inner} ${inner} 0 0 0 ${point(middle, inner, from(inner))}`,
    'Z',
  ].join(' ');
}

interface Props {
  size: number;
  /** In degrees, clockwise. */
  angle: SharedValue<number>;
  /** The field under the pointer; none while it turns. */
  lit: number | null;
}

/** Ten kinds of events on a wheel, and the pointer above it. */
export function Wheel({ size, angle, lit }: Props) {
  const roles = useRoles();
  const turned = useAnimatedStyle(() => ({ transform: [{ rotate: `${angle.get()}deg` }] }));
  const looks = ROULETTE_SEGMENTS.map((key, at) => {
    const look = segmentLook(key, roles.primary);
    const ground =
      at === lit ? look.color : over(alpha(look.color, 0.44), roles.dark ? roles.surface : '#101415');
    return { ...look, ground, ink: at === lit ? roles.on(look.color) : '#ffffff' };
  });
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.box}>
      <Animated.View
        style={[
          { width: size, height: size, borderRadius: size / 2, borderColor: roles.line },
          styles.wheel,
          turned,
        ]}
      >
        <Svg width={size} height={size} style={StyleSheet.absoluteFill}>
          {looks.map(({ ground }, at) => (
            <Path key={at} d={field(size, at)} fill={ground} />
          ))}
        </Svg>
        {looks.map(({ short, icon, ink }, at) => (
          <View
            key={at}
            style={[StyleSheet.absoluteFill, styles.spoke, { transform: [{ rotate: `${at * STEP}deg` }] }]}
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
      <View style={[styles.hub, { backgroundColor: roles.surface, borderColor: roles.line }]}>
        <BrandLogo size={34} />
      </View>
      <View style={[styles.pointer, { borderTopColor: roles.text }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  // The corners of what turns would make the page longer.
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
