/*
 * Plays one burst: a ring widens and fades while 18 glyphs fly up from the bottom centre of the
 * parent. The random flight data is drawn once on mount, and each particle then runs its own
 * progress from 0 to 1 with its own delay and duration. Nothing restarts the animations, so a new
 * burst needs a new mount, which `ReactionFX` gets by using the trigger as the key.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  Easing,
  interpolate,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated';
import { alpha } from '../../theme';
import { Glyph } from './Glyph';
import type { EffectTheme } from './themeForReaction';

const PARTICLE_COUNT = 18;
const randomBetween = (low: number, high: number) => low + Math.random() * (high - low);

/**
 * Glyph and colour share the index, so a glyph keeps its colour within a burst, and a theme needs
 * four of each. Particles 0, 4, 8, 12 and 16 look alike except for size and flight. The last one
 * starts at most 150 + 17 * 8 = 286 ms late, so a burst ends within about 2.1 seconds.
 */
const createParticles = ({ glyphs, colors }: EffectTheme) =>
  Array.from({ length: PARTICLE_COUNT }, (_, i) => ({
    glyph: glyphs[i % 4],
    color: colors[i % 4],
    from: randomBetween(-105, 105),
    drift: randomBetween(-45, 45),
    rise: randomBetween(130, 320),
    fontSize: randomBetween(11, 28),
    spin: randomBetween(-380, 380),
    delay: randomBetween(0, 150) + i * 8,
    duration: randomBetween(1050, 1800),
  }));

type Particle = ReturnType<typeof createParticles>[number];

/** An expanding ring, and a reaction's emojis rising from the bottom of the parent. */
export default function RisingEmojis({ theme }: { theme: EffectTheme }) {
  // The initialiser runs only on mount. Drawing the random values during each render would make
  // flying glyphs jump.
  const [particles] = useState(() => createParticles(theme));
  return (
    <View style={styles.layer} aria-hidden>
      <WideningRing color={theme.ring} />
      {particles.map((particle, index) => (
        <RisingEmoji key={index} particle={particle} />
      ))}
    </View>
  );
}

function WideningRing({ color }: { color: string }) {
  const progress = useSharedValue(0);
  useEffect(() => {
    progress.set(withTiming(1, { duration: 620, easing: Easing.out(Easing.quad) }));
  }, []);
  // The ring grows from 18 to 234 across (90 * 0.2 to 90 * 2.6) and is fully transparent at the
  // end, so it can stay mounted unseen.
  const growth = useAnimatedStyle(() => ({
    opacity: interpolate(progress.get(), [0, 0.4, 1], [0.55, 0.3, 0]),
    transform: [{ scale: interpolate(progress.get(), [0, 1], [0.2, 2.6]) }],
  }));
  return (
    <Animated.View
      style={[styles.ring, { borderColor: color, boxShadow: `0px 0px 16px ${alpha(color, 0.6)}` }, growth]}
    />
  );
}

function RisingEmoji({ particle }: { particle: Particle }) {
  const { from, drift, rise, spin, delay, duration } = particle;
  const progress = useSharedValue(0);
  useEffect(() => {
    progress.set(withDelay(delay, withTiming(1, { duration, easing: Easing.out(Easing.cubic) })));
  }, []);
  // With `from` 20, `drift` 40 and `rise` 200, a particle at progress 0.5 is 40 right of the
  // centre and 100 up. The moves come before the rotation; the other way round, the spin would
  // bend the path.
  const flight = useAnimatedStyle(() => {
    const p = progress.get();
    return {
      opacity: interpolate(p, [0, 0.14, 0.78, 1], [0, 1, 0.92, 0]),
      transform: [
        { perspective: 600 },
        { translateX: from + drift * p },
        { translateY: -rise * p },
        { rotate: `${spin * p}deg` },
        { scale: interpolate(p, [0, 0.28, 1], [0.2, 1.15, 0.45]) },
      ],
    };
  });
  return (
    <Animated.View style={[styles.particle, flight]}>
      <Glyph text={particle.glyph} color={particle.color} size={particle.fontSize} glow={8} />
    </Animated.View>
  );
}

/**
 * The layer has no height, and its children overflow upwards from its bottom edge. The ring's
 * offset of -45, half its height, centres it on that edge. Presses pass through the layer to the
 * buttons below.
 */
const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 8,
    height: 0,
    zIndex: 60,
    alignItems: 'center',
    justifyContent: 'flex-end',
    pointerEvents: 'none',
  },
  ring: { position: 'absolute', bottom: -45, width: 90, height: 90, borderRadius: 45, borderWidth: 2 },
  particle: { position: 'absolute', bottom: 0 },
});
