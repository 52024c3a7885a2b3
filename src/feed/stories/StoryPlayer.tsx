import { use, useRef, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View, type ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { type DoorProps, openDoors } from '../../shell/doors';
import { useHides } from '../../shell/identity/useHides';
import { SPACING } from '../../theme';
import { gradient } from '../../ui/gradient';
import { IconButton } from '../../ui/IconButton';
import { LayerOpen } from '../../ui/overlay/LayerOpen';
import { useOpenFocus } from '../../ui/overlay/useOpenFocus';
import { PicturePill } from '../../ui/PicturePill';
import { usePlayerKeys } from '../../ui/playerKeys';
import { Text } from '../../ui/Text';
import { useAppInFront } from '../../ui/useAppInFront';
import { useWindow } from '../../ui/useWindow';
import { reshareStory } from './postStory';
import { StoryBars } from './StoryBars';
import { StoryHeader } from './StoryHeader';
import { StoryMedia } from './StoryMedia';
import { usePullAway } from './usePullAway';
import { useStoryClock } from './useStoryClock';
import { useStoryWalk } from './useStoryWalk';

/** Taps above it are meant for the header. */
const HEAD = 120;
/** A press this long stops the story instead of turning to another. */
const HOLD_MS = 250;
const SHADE = gradient(
  'linear-gradient(180deg, rgba(0,0,0,0.6), rgba(0,0,0,0) 22%, rgba(0,0,0,0) 72%, rgba(0,0,0,0.6))',
);
/** The stage takes every movement: a browser would reload the page on a pull. */
const OWN_TOUCH = { touchAction: 'none' } as ViewStyle;

const isNewest = () => openDoors.get().at(-1)?.name === 'stories';

/** One story at a time, with its way on and back. */
export function StoryPlayer(given: DoorProps<'stories'>) {
  const { onClose } = given;
  const window = useWindow();
  const insets = useSafeAreaInsets();
  const open = use(LayerOpen);
  const page = useRef<View>(null);
  useOpenFocus(page, open);
  const isAppInFront = useAppInFront();
  // Their profile may lie over it.
  const isOnTop = useSyncExternalStore(openDoors.watch, isNewest, isNewest);
  const hides = useHides();
  const { userId, person, story, stories, index, isUnread, ...walk } = useStoryWalk(given);

  const [isHeld, setHeld] = useState(false);
  const [isPaused, setPaused] = useState(false);
  const [isResharing, setResharing] = useState(false);
  /** The ids of what has arrived, and of what never will. */
  const [arrived, setArrived] = useState<string>();
  const [failed, setFailed] = useState<string>();
  const [hasFocus, setFocus] = useState(false);

  const runs = open && isAppInFront && isOnTop && !isHeld && !isPaused && !isResharing;
  const isVideo = story?.media_type === 'video' && failed !== story.id;
  const isHere = !!story && (arrived === story.id || failed === story.id);
  const clock = useStoryClock(story?.id, runs && isHere && !isVideo, walk.next);
  const { pan, style } = usePullAway(open, onClose);
  const pause = () => setPaused(!isPaused);
  usePlayerKeys(open, { ArrowRight: walk.next, ArrowLeft: walk.previous, ' ': pause });

  const reshare = async () => {
    if (!userId || !story || isResharing) return;
    setResharing(true);
    await reshareStory(userId, story, person.username, hides);
    setResharing(false);
  };

  if (!person) return null;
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
      aria-label={`Stories by ${person.username}`}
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
            onProgress={clock.onProgress}
            onEnd={walk.next}
            onFail={() => setFailed(story.id)}
          />
        )}
        <View style={[styles.over, SHADE]} />
        {!isHere && !isUnread && (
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
          <StoryBars count={stories.length} index={index} progress={clock.progress} />
          <StoryHeader
            person={person}
            story={story}
            isResharing={isResharing}
            onReshare={userId && userId !== person.id && story ? () => void reshare() : undefined}
            onClose={onClose}
          />
        </View>
        <View style={[styles.halves, { top: HEAD }]}>
          {half(walk.previous)}
          {half(walk.next)}
        </View>

        {/* Fingers tap and hold the picture; the keyboard and screen readers have buttons, which show once reached. */}
        <View
          onFocus={() => setFocus(true)}
          onBlur={() => setFocus(false)}
          style={[styles.buttons, !hasFocus && !isPaused && styles.faint]}
        >
          <IconButton kind="scrim" icon="chevron-left" label="Previous story" onPress={walk.previous} />
          <IconButton
            kind="scrim"
            icon={isPaused ? 'play' : 'pause'}
            label={isPaused ? 'Go on' : 'Pause'}
            onPress={pause}
          />
          <IconButton kind="scrim" icon="chevron-right" label="Next story" onPress={walk.next} />
        </View>

        {isUnread && (
          <View style={[styles.over, styles.middle, styles.problem]}>
            <Text color="#ffffff">This story could not be loaded.</Text>
            <PicturePill icon="refresh-cw" label="Try again" onPress={walk.retry} />
          </View>
        )}
        {!!story?.caption && (
          <View style={[styles.foot, { bottom: isStage ? 28 : Math.max(62, insets.bottom + 28) }]}>
            <View style={styles.caption}>
              <Text variant="row" color="#ffffff" center numberOfLines={6}>
                {story.caption}
              </Text>
            </View>
          </View>
        )}
        <Text role="status" accessibilityLiveRegion="polite" style={styles.spoken}>
          {story ? `Story ${index + 1} of ${stories.length} by ${person.username}` : ''}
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
  foot: { position: 'absolute', left: 24, right: 24, alignItems: 'center', pointerEvents: 'none' },
  caption: {
    maxWidth: '100%',
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderRadius: 14,
    backgroundColor: 'rgba(0,0,0,0.6)',
  },
  spoken: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', opacity: 0 },
});
