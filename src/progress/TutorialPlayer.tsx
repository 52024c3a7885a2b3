import { use, useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View, type ViewInstance } from 'react-native';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { ActiveTutorial } from '../shell/tutorials/TutorialProvider';
import { alpha, COLUMN_WIDTH, GUTTER, RADIUS, SPACING, useColors } from '../theme';
import { gradient } from '../ui/gradient';
import { Icon } from '../ui/Icon';
import { LayerOpenContext } from '../ui/overlay/LayerOpenContext';
import { useDialogFocus } from '../ui/overlay/useDialogFocus';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useWindow } from '../ui/useWindow';
import { ProgressDots } from './ProgressDots';
import { StepVisual } from './StepVisual';
import { useTutorialMotion } from './useTutorialMotion';

/** Player of a tutorial. It holds only the current step; the parent records completion. */
export function TutorialPlayer({ tutorial, startStep, onEnd }: ActiveTutorial & { onEnd: () => void }) {
  const { steps, category, icon, color, title } = tutorial;
  const colors = useColors();
  const windowSize = useWindow();
  const insets = useSafeAreaInsets();
  const open = use(LayerOpenContext);
  const card = useRef<ViewInstance>(null);
  const page = useRef<ScrollViewInstance>(null);
  useDialogFocus(card, open);
  const [index, setIndex] = useState(startStep);
  // Displayed step; it changes after the exit animation.
  const [displayedStep, setDisplayedStep] = useState(startStep);
  const isLast = index === steps.length - 1;
  const { backdrop, cardStyle, slide, animateStep } = useTutorialMotion(open, isLast ? 250 : 200);

  const step = steps[displayedStep];
  const ink = colors.ink(color);
  const goToStep = (next: number) => {
    setIndex(next);
    animateStep(next > index ? 'next' : 'prev', () => {
      setDisplayedStep(next);
      page.current?.scrollTo({ y: 0, animated: false });
    });
  };

  const edge = Math.round(windowSize.height * 0.06);
  return (
    <View style={styles.layer}>
      <Animated.View style={[StyleSheet.absoluteFill, styles.backdrop, backdrop]} />
      <Animated.View
        ref={card}
        role="dialog"
        aria-modal
        aria-label={title}
        accessibilityViewIsModal
        onAccessibilityEscape={onEnd}
        tabIndex={-1}
        style={[
          styles.card,
          { backgroundColor: colors.surface, borderColor: alpha(color, 0.45) },
          { marginTop: Math.max(edge, insets.top + 8), marginBottom: Math.max(edge, insets.bottom + 8) },
          cardStyle,
        ]}
      >
        <View style={styles.top}>
          <View style={[styles.badge, { backgroundColor: colors.soft(color) }]}>
            <Icon name={icon} size={14} color={colors.softInk(color)} />
            <Text variant="over" color={colors.softInk(color)} numberOfLines={1} style={styles.category}>
              {category}
            </Text>
          </View>
          <PressableScale
            accessibilityLabel="Skip"
            haptic="medium"
            onPress={onEnd}
            hitSlop={12}
            style={styles.skip}
          >
            <Text variant="over">SKIP</Text>
            <Icon name="x" size={14} color="muted" />
          </PressableScale>
        </View>

        <Animated.View style={[styles.slide, slide]}>
          {/* Landscape phones: hide the illustration to leave room for the text. */}
          {windowSize.height >= 480 && (
            <StepVisual visualKey={step?.visual} color={color} small={windowSize.height < 700} />
          )}
          <ScrollView
            ref={page}
            bounces={false}
            showsVerticalScrollIndicator={false}
            contentContainerStyle={styles.text}
          >
            <Text variant="over" color={ink} accessibilityLiveRegion="polite">
              {`MOVE ${displayedStep + 1} OF ${steps.length}`}
            </Text>
            <Text variant="title" accessibilityLiveRegion="polite">
              {step?.title}
            </Text>
            <Text color="muted">{step?.body}</Text>
            {!!step?.tip && (
              <View
                style={[styles.tip, { backgroundColor: alpha(color, 0.08), borderColor: alpha(color, 0.3) }]}
              >
                <Icon name="zap" size={16} color={ink} />
                <Text variant="caption" style={styles.tipText}>
                  {step.tip}
                </Text>
              </View>
            )}
          </ScrollView>
        </Animated.View>

        <View style={styles.foot}>
          {/* Fades out text that continues below the dots. */}
          <View
            style={[
              styles.fade,
              gradient(`linear-gradient(180deg, ${alpha(colors.surface, 0)}, ${colors.surface})`),
            ]}
          />
          <ProgressDots total={steps.length} current={index} color={ink} />
          <View style={styles.buttons}>
            <View style={styles.back}>
              {index > 0 && (
                <PressableScale
                  onPress={() => goToStep(index - 1)}
                  style={[styles.button, { borderWidth: 1.5, borderColor: alpha(color, 0.4) }]}
                >
                  <Icon name="arrow-left" size={18} color={ink} />
                  <Text variant="row" color={ink}>
                    Back
                  </Text>
                </PressableScale>
              )}
            </View>
            <PressableScale
              onPress={() => (index < steps.length - 1 ? goToStep(index + 1) : onEnd())}
              style={[styles.button, styles.next, { backgroundColor: color }]}
            >
              {isLast && <Icon name="check" size={18} color={colors.on(color)} />}
              <Text variant="row" color={colors.on(color)} style={styles.heavy}>
                {isLast ? 'DONE' : 'NEXT'}
              </Text>
              {!isLast && <Icon name="arrow-right" size={18} color={colors.on(color)} />}
            </PressableScale>
          </View>
        </View>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: GUTTER },
  backdrop: { backgroundColor: 'rgba(0,0,0,0.82)' },
  card: {
    flex: 1,
    width: '100%',
    maxWidth: COLUMN_WIDTH.sheet,
    maxHeight: 760,
    borderRadius: RADIUS.modal,
    borderWidth: 1,
    overflow: 'hidden',
  },
  top: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACING.md,
    paddingTop: GUTTER,
    paddingHorizontal: SPACING.lg,
  },
  badge: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 28,
    paddingHorizontal: 10,
    borderRadius: RADIUS.badge,
  },
  category: { flexShrink: 1 },
  skip: { flexDirection: 'row', alignItems: 'center', gap: 4, height: 28 },
  slide: { flex: 1, minHeight: 0, paddingTop: SPACING.sm },
  text: {
    flexGrow: 1,
    gap: SPACING.sm,
    paddingHorizontal: SPACING.lg,
    paddingTop: SPACING.md,
    paddingBottom: 24,
  },
  tip: {
    flexDirection: 'row',
    gap: 10,
    marginTop: SPACING.xs,
    padding: SPACING.md,
    borderRadius: RADIUS.input,
    borderWidth: 1,
  },
  tipText: { flex: 1 },
  fade: { position: 'absolute', top: -24, left: 0, right: 0, height: 24, pointerEvents: 'none' },
  foot: { gap: SPACING.md, paddingTop: SPACING.md, paddingHorizontal: SPACING.lg, paddingBottom: SPACING.lg },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  back: { flex: 1 },
  button: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    borderRadius: RADIUS.input,
  },
  next: { flex: 2 },
  heavy: { fontWeight: '800' },
});
