/*
 * Shows a year's recap as a story of four slides inside a StoryStage. useSlides holds the
 * position, and its two indices split the work: `index` moves at once and drives the stage's count
 * and the announcement, while `displayedIndex` follows after the fade-out and picks the title, the
 * bottom padding and the slide itself. One animated style fades both the slide and the share
 * button, so they come and go together. Going on from the last slide calls `onClose`, as the close
 * button does.
 */
import { StyleSheet, View } from 'react-native';
import Animated, { useSharedValue } from 'react-native-reanimated';
import { alpha, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { gradient } from '../../ui/gradient';
import { IconButton } from '../../ui/IconButton';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { StoryStage } from '../../ui/story/StoryStage';
import { Text } from '../../ui/Text';
import { buildWrappedShareText } from '../nights/wrapped';
import { FavouritesSlide } from './FavouritesSlide';
import type { WrappedStoryProps } from './NightlifeWrappedModal';
import { OpeningSlide } from './OpeningSlide';
import { StatsSlide } from './StatsSlide';
import { useSlides } from './useSlides';
import { WrappedShareCard } from './WrappedShareCard';

/**
 * Indexed by `displayedIndex`, and its length is also the slide count for the stage and useSlides.
 * A new title therefore needs a matching slide branch below, or the story shows an empty page. The
 * first slide has no title text.
 */
const SLIDE_TITLES = ['', 'THE STATS', 'YOUR FAVORITES', 'READY TO SHARE?'];
/**
 * With four titles this is 3, the slide that has the share card and the button.
 */
const LAST_SLIDE = SLIDE_TITLES.length - 1;
/** Height of the progress bars and the title above the slide. */
const HEADER_HEIGHT = 66;
/** Height of the button below the last slide. */
const FOOTER_HEIGHT = 50 + 2 * SPACING.lg;

export function WrappedStory({ wrappedData, months, onClose }: WrappedStoryProps) {
  const colors = useColors();
  const { index, displayedIndex, wasSeen, next, previous, style } = useSlides(SLIDE_TITLES.length, onClose);
  const cardOpacity = useSharedValue(1);
  const { year } = wrappedData;
  // The tint runs from 16% in one corner to nothing between 45% and 70%, then back up to 10%,
  // which leaves the middle plain.
  const light = gradient(
    `linear-gradient(160deg, ${alpha(colors.primary, 0.16)}, ${alpha(colors.primary, 0)} 45%, ${alpha(colors.primary, 0)} 70%, ${alpha(colors.primary, 0.1)})`,
  );
  // The share button needs both indices on the last slide. Going back from slide 3 sets `index` to
  // 2 at once, so the button goes before the fade-out ends; on arrival it waits until the card is
  // displayed. The padding looks at `displayedIndex` alone, so the card doesn't jump while it
  // fades.
  return (
    <StoryStage
      label={`Your ${year} Wrapped`}
      itemName="slide"
      index={index}
      count={SLIDE_TITLES.length}
      progress={cardOpacity}
      announcement={`Slide ${index + 1} of ${SLIDE_TITLES.length}`}
      onNext={next}
      onPrevious={previous}
      onClose={onClose}
      background={colors.background}
      barColor={colors.primary}
      header={
        <View style={styles.header}>
          <Text variant="label" role="heading" center style={styles.title}>
            {SLIDE_TITLES[displayedIndex]}
          </Text>
          <IconButton kind="plain" icon="x" label="Close" onPress={onClose} style={styles.close} />
        </View>
      }
      front={({ bottom }) =>
        index === LAST_SLIDE &&
        displayedIndex === LAST_SLIDE && (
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
              {
                paddingTop: top + HEADER_HEIGHT,
                paddingBottom: bottom + (displayedIndex === LAST_SLIDE ? FOOTER_HEIGHT : SPACING.lg),
              },
              style,
            ]}
          >
            {displayedIndex === 0 && <OpeningSlide year={year} />}
            {displayedIndex === 1 && <StatsSlide wrapped={wrappedData} isActive={!wasSeen} />}
            {displayedIndex === 2 && <FavouritesSlide wrapped={wrappedData} />}
            {displayedIndex === LAST_SLIDE && <WrappedShareCard wrapped={wrappedData} months={months} />}
          </Animated.View>
        </View>
      )}
    </StoryStage>
  );
}

/**
 * The button's side insets of 24 match the slide's horizontal padding.
 */
const styles = StyleSheet.create({
  page: { position: 'absolute', inset: 0 },
  slide: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 24 },
  header: { minHeight: 44, justifyContent: 'center' },
  title: { letterSpacing: 1.2, fontWeight: '900' },
  close: { position: 'absolute', right: -8 },
  foot: { position: 'absolute', left: 24, right: 24 },
});
