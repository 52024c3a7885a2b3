import { type ReactNode, use, useRef, useState } from 'react';
import { Pressable, StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import Animated, { type SharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { SPACING } from '../../theme';
import { IconButton } from '../IconButton';
import { LayerOpenContext } from '../overlay/LayerOpenContext';
import { useDialogFocus } from '../overlay/useDialogFocus';
import { usePlayerKeys } from '../playerKeys';
import { Text } from '../Text';
import { useWindow } from '../useWindow';
import { StoryProgressBars } from './StoryProgressBars';
import { usePullToClose } from './usePullToClose';

/** Taps above it are meant for the header. */
const HEADER_HEIGHT = 120;
/** A press this long stops the story instead of turning to another. */
const HOLD_MS = 250;
/** The stage takes every movement: a browser would reload the page on a pull. */
const NO_BROWSER_GESTURES = { touchAction: 'none' } as ViewStyle;

/** What pictures stand on. */
const PICTURE_BACKGROUND = '#000000';

/** Where the stage's own edges are. */
interface StageEdges {
  isFramed: boolean;
  top: number;
  bottom: number;
}

interface StoryStageProps {
  /** What a screen reader calls the whole. */
  label: string;
  /** What one of them is called: "story". */
  itemName: string;
  index: number;
  count: number;
  /** How much of the current one has passed, from 0 to 1. */
  progress: SharedValue<number>;
  /** Said aloud with each: which of them it is, and whose. */
  announcement: string;
  onNext: () => void;
  onPrevious: () => void;
  onClose: () => void;
  /** For what runs by itself: a finger that rests on it stops it, and so does a button. */
  pause?: { isOn: boolean; onChange: (isOn: boolean) => void; onHold: (isHeld: boolean) => void };
  /** The colour it stands on, and that of its bars; black and white under pictures. */
  background?: string;
  barColor?: string;
  header: ReactNode;
  /** Under the fingers that turn it. */
  children: (edges: StageEdges) => ReactNode;
  /** Above them, for what is pressed itself. */
  front?: (edges: StageEdges) => ReactNode;
}

/** One thing after the other over the whole screen: the bars, and the way on and back by finger, key or screen reader. */
export function StoryStage({
  label,
  itemName,
  index,
  count,
  progress,
  announcement,
  onNext,
  onPrevious,
  onClose,
  pause,
  background = PICTURE_BACKGROUND,
  barColor,
  header,
  children,
  front,
}: StoryStageProps) {
  const window = useWindow();
  const insets = useSafeAreaInsets();
  const open = use(LayerOpenContext);
  const page = useRef<ViewInstance>(null);
  useDialogFocus(page, open);
  const [hasFocus, setFocus] = useState(false);
  const { pan, style } = usePullToClose(open, onClose);
  usePlayerKeys(open, {
    ArrowRight: onNext,
    ArrowLeft: onPrevious,
    ...(pause && { ' ': () => pause.onChange(!pause.isOn) }),
  });

  // Wide windows show the shape of a phone in the middle.
  const isFramed = window.width > 0.7 * window.height;
  const stage: ViewStyle = isFramed
    ? { height: window.height - 40, width: ((window.height - 40) * 9) / 16, borderRadius: 22 }
    : { flex: 1, alignSelf: 'stretch' };
  const edges = {
    isFramed,
    top: isFramed ? 12 : insets.top + SPACING.sm,
    bottom: isFramed ? 0 : insets.bottom,
  };
  const button = background === PICTURE_BACKGROUND ? 'scrim' : 'fill';
  const touchAreaOf = (onPress: () => void) => (
    <Pressable
      accessible={false}
      tabIndex={-1}
      aria-hidden
      onPress={onPress}
      {...(pause && {
        onPressIn: () => pause.onHold(true),
        onPressOut: () => pause.onHold(false),
        delayLongPress: HOLD_MS,
        onLongPress: () => pause.onHold(true),
      })}
      style={[styles.half, NO_BROWSER_GESTURES]}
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
      <View {...pan} style={[styles.stage, NO_BROWSER_GESTURES, { backgroundColor: background }, stage]}>
        {children(edges)}

        <View style={[styles.head, { top: edges.top }]}>
          <StoryProgressBars count={count} index={index} progress={progress} color={barColor} />
          {header}
        </View>
        <View style={[styles.halves, { top: HEADER_HEIGHT }]}>
          {touchAreaOf(onPrevious)}
          {touchAreaOf(onNext)}
        </View>

        {/* Fingers tap and hold the picture; the keyboard and screen readers have buttons, which show once reached. */}
        <View
          onFocus={() => setFocus(true)}
          onBlur={() => setFocus(false)}
          style={[styles.buttons, !hasFocus && !pause?.isOn && styles.faint]}
        >
          <IconButton
            isFaint
            kind={button}
            icon="chevron-left"
            label={`Previous ${itemName}`}
            onPress={onPrevious}
          />
          {pause && (
            <IconButton
              isFaint
              kind={button}
              icon={pause.isOn ? 'play' : 'pause'}
              label={pause.isOn ? 'Go on' : 'Pause'}
              onPress={() => pause.onChange(!pause.isOn)}
            />
          )}
          <IconButton
            isFaint
            kind={button}
            icon="chevron-right"
            label={`Next ${itemName}`}
            onPress={onNext}
          />
        </View>
        {front?.(edges)}
        <Text role="status" accessibilityLiveRegion="polite" style={styles.spoken}>
          {announcement}
        </Text>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000' },
  stage: { overflow: 'hidden' },
  head: { position: 'absolute', left: 12, right: 12, gap: 9 },
  halves: { position: 'absolute', left: 0, right: 0, bottom: 0, flexDirection: 'row' },
  half: { flex: 1 },
  buttons: { position: 'absolute', top: HEADER_HEIGHT + 4, left: 12, flexDirection: 'row', gap: SPACING.sm },
  // Phones pass over what is wholly invisible.
  faint: { opacity: 0.011, pointerEvents: 'none' },
  spoken: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', opacity: 0 },
});
