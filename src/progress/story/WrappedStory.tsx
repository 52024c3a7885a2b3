import { StyleSheet, View } from 'react-native';
import Animated, { useSharedValue } from 'react-native-reanimated';
import { alpha, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { gradient } from '../../ui/gradient';
import { IconButton } from '../../ui/IconButton';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { StoryStage } from '../../ui/story/StoryStage';
import { Text } from '../../ui/Text';
import { buildWrappedShareText } from '../nights/wrapped';
import { FavouritesSlide } from './FavouritesSlide';
import { FiguresSlide } from './FiguresSlide';
import type { StoryProps } from './NightlifeWrappedModal';
import { OpeningSlide } from './OpeningSlide';
import { useSlides } from './useSlides';
import { YearCard } from './YearCard';

const TITLES = ['', 'THE STATS', 'YOUR FAVORITES', 'READY TO SHARE?'];
const LAST = TITLES.length - 1;
/** Bars and title stand above it, the button below. */
const HEAD = 66;
const FOOT = 50 + 2 * SPACING.lg;

export function WrappedStory({ wrappedData, months, onClose }: StoryProps) {
  const roles = useRoles();
  const { index, shown, wasSeen, next, previous, style } = useSlides(TITLES.length, onClose);
  const whole = useSharedValue(1);
  const { year } = wrappedData;
  const light = gradient(
    `linear-gradient(160deg, ${alpha(roles.primary, 0.16)}, ${alpha(roles.primary, 0)} 45%, ${alpha(roles.primary, 0)} 70%, ${alpha(roles.primary, 0.1)})`,
  );
  return (
    <StoryStage
      label={`Your ${year} Wrapped`}
      what="slide"
      index={index}
      count={TITLES.length}
      progress={whole}
      spoken={`Slide ${index + 1} of ${TITLES.length}`}
      onNext={next}
      onPrevious={previous}
      onClose={onClose}
      ground={roles.background}
      bars={roles.primary}
      header={
        <View style={styles.header}>
          <Text variant="label" role="heading" center style={styles.title}>
            {TITLES[shown]}
          </Text>
          <IconButton kind="plain" icon="x" label="Close" onPress={onClose} style={styles.close} />
        </View>
      }
      front={({ bottom }) =>
        index === LAST &&
        shown === LAST && (
          <Animated.View style={[styles.foot, { bottom: bottom + SPACING.lg }, style]}>
            <Button
              wide
              icon="share-2"
              label="Share Story Recap"
              onPress={() => void shareOrCopy({ message: buildWrappedShareText(wrappedData) })}
            />
          </Animated.View>
        )
      }
    >
      {({ top, bottom }) => (
        <View style={[styles.page, light]}>
          <Animated.View
            style={[
              styles.slide,
              { paddingTop: top + HEAD, paddingBottom: bottom + (shown === LAST ? FOOT : SPACING.lg) },
              style,
            ]}
          >
            {shown === 0 && <OpeningSlide year={year} />}
            {shown === 1 && <FiguresSlide wrapped={wrappedData} runs={!wasSeen} />}
            {shown === 2 && <FavouritesSlide wrapped={wrappedData} />}
            {shown === LAST && <YearCard wrapped={wrappedData} months={months} />}
          </Animated.View>
        </View>
      )}
    </StoryStage>
  );
}

const styles = StyleSheet.create({
  page: { position: 'absolute', inset: 0 },
  slide: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 24 },
  header: { minHeight: 44, justifyContent: 'center' },
  title: { letterSpacing: 1.2, fontWeight: '900' },
  close: { position: 'absolute', right: -8 },
  foot: { position: 'absolute', left: 24, right: 24 },
});
