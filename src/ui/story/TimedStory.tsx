import { type ReactNode, use, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { gradient } from '../gradient';
import { LayerOpenContext } from '../overlay/LayerOpenContext';
import { PicturePill } from '../PicturePill';
import { Text } from '../Text';
import { useIsAppActive } from '../useIsAppActive';
import { type StoryItem, StoryMedia } from './StoryMedia';
import { StoryStage } from './StoryStage';
import { useStoryProgress } from './useStoryProgress';

const SHADE_GRADIENT = gradient(
  'linear-gradient(180deg, rgba(0,0,0,0.6), rgba(0,0,0,0) 22%, rgba(0,0,0,0) 72%, rgba(0,0,0,0.6))',
);

interface TimedStoryProps {
  /** Screen reader label of the viewer. */
  label: string;
  /** Name of a single item in messages: "story". */
  itemName: string;
  /** Undefined while loading. */
  story?: StoryItem;
  index: number;
  count: number;
  /** Announced with each item: its number and author. */
  announcement: string;
  /** Display time of a photo. */
  photoDurationMs: number;
  /** Limits videos to the display time of photos. */
  limitsVideos?: boolean;
  /** False while another layer covers the viewer or an action is running. */
  canRun: boolean;
  onNext: () => void;
  onPrevious: () => void;
  onClose: () => void;
  /** Retries loading. Passed only if loading has failed, and shows an error message. */
  onRetry?: () => void;
  header: ReactNode;
  /** Distance from the bottom edge to the caption and the content below it, on phones. */
  captionBottom?: number;
  /** Content below the caption. */
  children?: ReactNode;
}

/** A full-screen viewer that shows photos and videos in sequence, each for a limited time. */
export function TimedStory({
  itemName,
  story,
  announcement,
  photoDurationMs,
  limitsVideos = false,
  canRun,
  onNext,
  onRetry,
  captionBottom = 62,
  children,
  ...stage
}: TimedStoryProps) {
  const open = use(LayerOpenContext);
  const isAppInFront = useIsAppActive();
  const [isPressed, setPressed] = useState(false);
  const [isPaused, setPaused] = useState(false);
  /** Id of the story that has loaded. */
  const [loadedId, setLoadedId] = useState<string>();
  /** Id of the story that failed to load. */
  const [failed, setFailed] = useState<string>();

  const isRunning = open && isAppInFront && canRun && !isPressed && !isPaused;
  const isVideo = story?.media_type === 'video' && failed !== story.id;
  const hasLoaded = !!story && (loadedId === story.id || failed === story.id);
  const clock = useStoryProgress(
    story?.id,
    photoDurationMs,
    isRunning && hasLoaded && (limitsVideos || !isVideo),
    onNext,
  );

  return (
    <StoryStage
      {...stage}
      itemName={itemName}
      announcement={story ? announcement : ''}
      progress={clock.progress}
      pause={{ isOn: isPaused, onChange: setPaused, onHold: setPressed }}
      onNext={onNext}
      front={({ isFramed, bottom }) => (
        <>
          {onRetry && (
            <View style={[styles.over, styles.middle, styles.problem]}>
              <Text color="#ffffff">This {itemName} could not be loaded.</Text>
              <PicturePill icon="refresh-cw" label="Try again" onPress={onRetry} />
            </View>
          )}
          <View style={[styles.foot, { bottom: isFramed ? 28 : Math.max(captionBottom, bottom + 28) }]}>
            {!!story?.caption && (
              <View style={styles.caption}>
                <Text variant="row" color="#ffffff" center numberOfLines={6}>
                  {story.caption}
                </Text>
              </View>
            )}
            {children}
          </View>
        </>
      )}
    >
      {() => (
        <>
          {story && (
            <StoryMedia
              key={story.id}
              story={story}
              plays={isRunning}
              onLoading={(loading) => setLoadedId(loading ? undefined : story.id)}
              onProgress={(fraction) => !limitsVideos && clock.onProgress(fraction)}
              onEnd={onNext}
              onFail={() => setFailed(story.id)}
            />
          )}
          <View style={[styles.over, SHADE_GRADIENT]} />
          {!hasLoaded && !onRetry && (
            <View style={[styles.over, styles.middle]}>
              <ActivityIndicator color="#ffffff" accessibilityLabel="Loading" />
            </View>
          )}
          {!!story && failed === story.id && (
            <View style={[styles.over, styles.middle]}>
              <Text color="#ffffff">This video can’t be played here.</Text>
            </View>
          )}
        </>
      )}
    </StoryStage>
  );
}

const styles = StyleSheet.create({
  over: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, pointerEvents: 'none' },
  middle: { alignItems: 'center', justifyContent: 'center' },
  problem: { gap: SPACING.md, pointerEvents: 'box-none' },
  foot: {
    position: 'absolute',
    left: 12,
    right: 12,
    alignItems: 'center',
    gap: SPACING.md,
    pointerEvents: 'box-none',
  },
  caption: {
    maxWidth: '100%',
    marginHorizontal: 12,
    pointerEvents: 'none',
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderRadius: 14,
    backgroundColor: 'rgba(0,0,0,0.6)',
  },
});
