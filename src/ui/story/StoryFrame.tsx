import { type ReactNode, use, useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View, type ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { SPACING } from '../../theme';
import { gradient } from '../gradient';
import { IconButton } from '../IconButton';
import { LayerOpen } from '../overlay/LayerOpen';
import { useOpenFocus } from '../overlay/useOpenFocus';
import { PicturePill } from '../PicturePill';
import { usePlayerKeys } from '../playerKeys';
import { Text } from '../Text';
import { useAppInFront } from '../useAppInFront';
import { useWindow } from '../useWindow';
import { StoryBars } from './StoryBars';
import { type Shown, StoryMedia } from './StoryMedia';
import { usePullAway } from './usePullAway';
import { useStoryClock } from './useStoryClock';

/** Taps above it are meant for the header. */
const HEAD = 120;
/** A press this long stops the story instead of turning to another. */
const HOLD_MS = 250;
const SHADE = gradient(
  'linear-gradient(180deg, rgba(0,0,0,0.6), rgba(0,0,0,0) 22%, rgba(0,0,0,0) 72%, rgba(0,0,0,0.6))',
);
/** The stage takes every movement: a browser would reload the page on a pull. */
const OWN_TOUCH = { touchAction: 'none' } as ViewStyle;

interface StoryFrameProps {
  /** What a screen reader calls the whole. */
  label: string;
  /** What one of them is called: "story". */
  what: string;
  /** Missing until it is read. */
  story?: Shown;
  index: number;
  count: number;
  /** Said aloud with each: which of them it is, and whose. */
  spoken: string;
  /** How long a photo stays. */
  lastsMs: number;
  /** Videos stay no longer than photos. */
  cutsVideos?: boolean;
  /** False while something lies over it or is being done. */
  runs: boolean;
  onNext: () => void;
  onPrevious: () => void;
  onClose: () => void;
  /** Given when it could not be read. */
  onRetry?: () => void;
  header: ReactNode;
  /** How far above the lower edge its foot stands on phones. */
  footFrom?: number;
  /** Under the caption. */
  children?: ReactNode;
}

/**
 * Photos and videos one after the other over the whole screen: the bars, the clock and the way on and back, by finger,
 * key or screen reader.
 */
export function StoryFrame({
  label,
  what,
  story,
  index,
  count,
  spoken,
  lastsMs,
  cutsVideos = false,
  runs: mayRun,
  onNext,
  onPrevious,
  onClose,
  onRetry,
  header,
  footFrom = 62,
  children,
}: StoryFrameProps) {
  const window = useWindow();
  const insets = useSafeAreaInsets();
  const open = use(LayerOpen);
  const page = useRef<View>(null);
  useOpenFocus(page, open);
  const isAppInFront = useAppInFront();

  const [isHeld, setHeld] = useState(false);
  const [isPaused, setPaused] = useState(false);
  /** The ids of what has arrived, and of what never will. */
  const [arrived, setArrived] = useState<string>();
  const [failed, setFailed] = useState<string>();
  const [hasFocus, setFocus] = useState(false);

  const runs = open && isAppInFront && mayRun && !isHeld && !isPaused;
  const isVideo = story?.media_type === 'video' && failed !== story.id;
  const isHere = !!story && (arrived === story.id || failed === story.id);
  const clock = useStoryClock(story?.id, lastsMs, runs && isHere && (cutsVideos || !isVideo), onNext);
  const { pan, style } = usePullAway(open, onClose);
  const pause = () => setPaused(!isPaused);
  usePlayerKeys(open, { ArrowRight: onNext, ArrowLeft: onPrevious, ' ': pause });

  // Wide windows show the shape of a phone in the middle.
  const isStage = window.width > 0.7 * window.height;
  const stage: ViewStyle = isStage
    ? { height: window.height - 40, width: ((window.height - 40) * 9) / 16, borderRadius: 22 }
    : { flex: 1, alignSelf: 'stretch' };
  const top = isStage ? 12 : insets.top + SPACING.sm;
  const half = (onPress: () => void) => (
    <Pressable
      accessible={false}
      tabIndex={-1}
      aria-hidden
      onPress={onPress}
      onPressIn={() => setHeld(true)}
      onPressOut={() => setHeld(false)}
      delayLongPress={HOLD_MS}
      onLongPress={() => setHeld(true)}
      style={[styles.half, OWN_TOUCH]}
    />
  );

  return (
    <Animated.View
      ref={page}
      role="dialog"
      aria-modal
      aria-label={label}
      accessibilityViewIsModal
      onAccessibilityEscape={onClose}
      tabIndex={-1}
      style={[styles.page, style]}
    >
      <View {...pan} style={[styles.stage, OWN_TOUCH, stage]}>
        {story && (
          <StoryMedia
            key={story.id}
            story={story}
            plays={runs}
            onLoading={(loading) => setArrived(loading ? undefined : story.id)}
            onProgress={(part) => !cutsVideos && clock.onProgress(part)}
            onEnd={onNext}
            onFail={() => setFailed(story.id)}
          />
        )}
        <View style={[styles.over, SHADE]} />
        {!isHere && !onRetry && (
          <View style={[styles.over, styles.middle]}>
            <ActivityIndicator color="#ffffff" accessibilityLabel="Loading" />
          </View>
        )}
        {!!story && failed === story.id && (
          <View style={[styles.over, styles.middle]}>
            <Text color="#ffffff">This video can’t be played here.</Text>
          </View>
        )}

        <View style={[styles.head, { top }]}>
          <StoryBars count={count} index={index} progress={clock.progress} />
          {header}
        </View>
        <View style={[styles.halves, { top: HEAD }]}>
          {half(onPrevious)}
          {half(onNext)}
        </View>

        {/* Fingers tap and hold the picture; the keyboard and screen readers have buttons, which show once reached. */}
        <View
          onFocus={() => setFocus(true)}
          onBlur={() => setFocus(false)}
          style={[styles.buttons, !hasFocus && !isPaused && styles.faint]}
        >
          <IconButton kind="scrim" icon="chevron-left" label={`Previous ${what}`} onPress={onPrevious} />
          <IconButton
            kind="scrim"
            icon={isPaused ? 'play' : 'pause'}
            label={isPaused ? 'Go on' : 'Pause'}
            onPress={pause}
          />
          <IconButton kind="scrim" icon="chevron-right" label={`Next ${what}`} onPress={onNext} />
        </View>

        {onRetry && (
          <View style={[styles.over, styles.middle, styles.problem]}>
            <Text color="#ffffff">This {what} could not be loaded.</Text>
            <PicturePill icon="refresh-cw" label="Try again" onPress={onRetry} />
          </View>
        )}
        <View style={[styles.foot, { bottom: isStage ? 28 : Math.max(footFrom, insets.bottom + 28) }]}>
          {!!story?.caption && (
            <View style={styles.caption}>
              <Text variant="row" color="#ffffff" center numberOfLines={6}>
                {story.caption}
              </Text>
            </View>
          )}
          {children}
        </View>
        <Text role="status" accessibilityLiveRegion="polite" style={styles.spoken}>
          {story ? spoken : ''}
        </Text>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000' },
  stage: { overflow: 'hidden', backgroundColor: '#000000' },
  over: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, pointerEvents: 'none' },
  middle: { alignItems: 'center', justifyContent: 'center' },
  problem: { gap: SPACING.md, pointerEvents: 'box-none' },
  head: { position: 'absolute', left: 12, right: 12, gap: 9 },
  halves: { position: 'absolute', left: 0, right: 0, bottom: 0, flexDirection: 'row' },
  half: { flex: 1 },
  buttons: { position: 'absolute', top: HEAD + 4, left: 12, flexDirection: 'row', gap: SPACING.sm },
  // Phones pass over what is wholly invisible.
  faint: { opacity: 0.011, pointerEvents: 'none' },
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
  spoken: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', opacity: 0 },
});
