/*
 * Shows glass panels over a moving background, an animated number, a refresh indicator and the
 * loading skeletons. Only the number is driven by state; the rest runs on its own once mounted.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { GUTTER } from '../../theme';
import { Button } from '../../ui/Button';
import { GlassView } from '../../ui/glass/GlassView';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { FadeInView } from '../../ui/motion/FadeInView';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { LiquidRefresh } from '../../ui/motion/LiquidRefresh';
import { Shimmer } from '../../ui/motion/Shimmer';
import { SkeletonCalendar } from '../../ui/motion/SkeletonCalendar';
import { SkeletonCard } from '../../ui/motion/SkeletonCard';
import { SkeletonExplore } from '../../ui/motion/SkeletonExplore';
import { SkeletonProfile } from '../../ui/motion/SkeletonProfile';
import { Text } from '../../ui/Text';
import { Row } from './Row';

export function MotionDemo() {
  // Each press adds 500, so the counter goes from 1240 to 1740, a jump large enough to watch.
  const [count, setCount] = useState(1240);
  // The panels fade in one after another, 60 ms apart, from 0 for Glass to 240 for Glowing. The
  // label is split off and the remaining fields are spread onto GlassView as props. The negative
  // margin around SkeletonCard cancels the page's GUTTER padding, letting it reach the edges.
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
        ].map(({ label, ...style }, index) => (
          <FadeInView key={label} delay={index * 60}>
            <GlassView {...style} style={{ padding: 14 }}>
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
