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

/** Height of the header, which receives its own taps. */
const HEADER_HEIGHT = 120;
/** A press of this length pauses the story instead of changing it. */
const HOLD_MS = 250;
/** Disables the browser's touch gestures, since pulling down would reload the page. */
const NO_BROWSER_GESTURES = { touchAction: 'none' } as ViewStyle;

/** Background colour behind pictures. */
const PICTURE_BACKGROUND = '#000000';

/** Position of the stage's edges. */
interface StageEdges {
  isFramed: boolean;
  top: number;
  bottom: number;
}

interface StoryStageProps {
  /** Screen reader label of the viewer. */
  label: string;
  /** Name of a single item in labels: "story". */
  itemName: string;
  index: number;
  count: number;
  /** Progress of the current item, from 0 to 1. */
  progress: SharedValue<number>;
  /** Announced with each item: its number and author. */
  announcement: string;
  onNext: () => void;
  onPrevious: () => void;
  onClose: () => void;
  /** Controls pausing, for items that advance automatically: by holding the picture or with a button. */
  pause?: { isOn: boolean; onChange: (isOn: boolean) => void; onHold: (isHeld: boolean) => void };
  /** Background colour. Default: black. */
  background?: string;
  /** Colour of the progress bars. Default: white. */
  barColor?: string;
  header: ReactNode;
  /** Content behind the touch areas for changing the item. */
  children: (edges: StageEdges) => ReactNode;
  /** Interactive content in front of the touch areas. */
  front?: (edges: StageEdges) => ReactNode;
}

/**
 * A full-screen sequence of items with progress bars. Supports navigation by touch, keyboard and screen
 * reader.
 */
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

  // Wide windows show a phone-shaped frame in the centre.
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

        {/* Buttons for the keyboard and screen readers, visible only when focused. Touch users tap and hold the picture. */}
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
  // Screen readers on phones skip elements that are fully transparent.
  faint: { opacity: 0.011, pointerEvents: 'none' },
  spoken: { position: 'absolute', width: 1, height: 1, overflow: 'hidden', opacity: 0 },
});
