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
  /** What a screen reader calls the whole. */
  label: string;
  /** What one of them is called: "story". */
  itemName: string;
  /** Missing until it is read. */
  story?: StoryItem;
  index: number;
  count: number;
  /** Said aloud with each: which of them it is, and whose. */
  announcement: string;
  /** How long a photo stays. */
  photoDurationMs: number;
  /** Videos stay no longer than photos. */
  limitsVideos?: boolean;
  /** False while something lies over it or is being done. */
  canRun: boolean;
  onNext: () => void;
  onPrevious: () => void;
  onClose: () => void;
  /** Given when it could not be read. */
  onRetry?: () => void;
  header: ReactNode;
  /** How far above the lower edge its foot stands on phones. */
  captionBottom?: number;
  /** Under the caption. */
  children?: ReactNode;
}

/** Photos and videos one after the other over the whole screen, each for its time. */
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
  const [isHeld, setHeld] = useState(false);
  const [isPaused, setPaused] = useState(false);
  /** The ids of what has arrived, and of what never will. */
  const [arrived, setArrived] = useState<string>();
  const [failed, setFailed] = useState<string>();

  const isRunning = open && isAppInFront && canRun && !isHeld && !isPaused;
  const isVideo = story?.media_type === 'video' && failed !== story.id;
  const hasLoaded = !!story && (arrived === story.id || failed === story.id);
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
      pause={{ isOn: isPaused, onChange: setPaused, onHold: setHeld }}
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
              onLoading={(loading) => setArrived(loading ? undefined : story.id)}
              onProgress={(part) => !limitsVideos && clock.onProgress(part)}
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
