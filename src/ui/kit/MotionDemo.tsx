/*
 * Shows the glass panels over the animated background, followed by the counter, the refresh and
 * shimmer effects and the skeletons, for comparison by eye. The only state is the number behind
 * the counter; everything else runs from fixed props.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { GUTTER } from '../../theme';
import { Button } from '../Button';
import { GlassView } from '../glass/GlassView';
import { AnimatedCounter } from '../motion/AnimatedCounter';
import { FadeInView } from '../motion/FadeInView';
import { LiquidBackground } from '../motion/LiquidBackground';
import { LiquidRefresh } from '../motion/LiquidRefresh';
import { Shimmer } from '../motion/Shimmer';
import { SkeletonCalendar } from '../motion/SkeletonCalendar';
import { SkeletonCard } from '../motion/SkeletonCard';
import { SkeletonExplore } from '../motion/SkeletonExplore';
import { SkeletonProfile } from '../motion/SkeletonProfile';
import { Text } from '../Text';
import { Row } from './Row';

/**
 * Each glass sample gives its label to the text and the rest of its fields to `GlassView`.
 * Intensity 1.2 lies above the limit for the strong fill and 0.5 below the one for the faint fill.
 * The delay is the index times 60, so the five panels start at 0, 60, 120, 180 and 240.
 */
export function MotionDemo() {
  // The first press goes from 1240 to 1740, so several digits change at once.
  const [count, setCount] = useState(1240);
  return (
    <>
      <View style={{ height: 420, borderRadius: 22, overflow: 'hidden', padding: 16, gap: 12 }}>
        <LiquidBackground />
        {[
          { label: 'Glass' },
          { label: 'Strong', intensity: 1.2 },
          { label: 'Faint', intensity: 0.5 },
          { label: 'Tinted', tint: '#f97316' },
          { label: 'Glowing', glow: true },
        ].map(({ label, ...look }, at) => (
          <FadeInView key={label} delay={at * 60}>
            <GlassView {...look} style={{ padding: 14 }}>
              <Text variant="row">{label}</Text>
            </GlassView>
          </FadeInView>
        ))}
      </View>
      <Row>
        <AnimatedCounter value={count} />
        <Button kind="small" label="Count on" onPress={() => setCount(count + 500)} />
        <LiquidRefresh />
        <Shimmer style={{ width: 120, height: 36 }} />
      </Row>
      <View style={{ marginHorizontal: -GUTTER }}>
        <SkeletonCard />
      </View>
      <SkeletonProfile />
      <SkeletonCalendar />
      <SkeletonExplore />
    </>
  );
}
