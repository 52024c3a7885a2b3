/*
 * Draws one option's result as a bar with its percentage and count. The fill is as wide as the
 * track and is moved left by the part that others received, so a changed count needs only a new
 * offset, not a new width. Measuring comes first: the track reports its width, then the fill
 * appears, then it counts as positioned. Without a press handler the bar is a static image to
 * screen readers, otherwise a button.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { MotionView } from '../../ui/motion/MotionView';
import { useOffsetStyle } from '../../ui/motion/useOffsetStyle';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { voteCountText, votePercentage } from './voteText';

interface PollResultBarProps {
  option: string;
  count: number;
  /** Total votes of the poll. */
  total: number;
  /** Whether the viewer chose this option. */
  isOwn: boolean;
  /** If omitted, the vote is final. */
  onPress?: () => void;
}

/** Extra width on the left, since the spring animation overshoots. */
const SPRING_OVERSHOOT = 40;
/**
 * Shared by the border and the padding it replaces, so the two must change together: 6 - 1.5
 * leaves 4.5 vertically.
 */
const BORDER_WIDTH = 1.5;

/** Poll option with its share and number of votes. */
export function PollResultBar({ option, count, total, isOwn, onPress }: PollResultBarProps) {
  const colors = useColors();
  // Set by the track's layout event; the fill waits until it is above 0.
  const [width, setWidth] = useState(0);
  const [isPositioned, setPositioned] = useState(false);
  // An effect, not part of the layout event, so that the first render with a width still passes
  // true as the last argument of the offset hook. Later renders pass false.
  useEffect(() => {
    if (width) setPositioned(true);
  }, [width]);
  const share = votePercentage(count, total);
  // For a width of 200 and 3 of 4 votes, the offset is -50, leaving 150 visible. A poll without
  // votes has its own case, since 0 / 0 would give NaN; its offset of -200 hides the fill.
  const barStyle = useOffsetStyle(-width * (1 - (total > 0 ? count / total : 0)), 'x', !isPositioned);
  const accessibilityText = `${option}, ${share}%, ${voteCountText(count)}`;
  // The strip attached to the left of the fill has the same color, so no gap shows when the spring
  // carries the fill too far right.
  const content = (
    <>
      <View
        style={styles.track}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        aria-hidden
      >
        {width > 0 && (
          <MotionView
            style={[
              styles.fill,
              { width, backgroundColor: alpha(colors.primary, isOwn ? 0.32 : 0.13) },
              barStyle,
            ]}
          >
            <View style={[styles.back, { backgroundColor: alpha(colors.primary, isOwn ? 0.32 : 0.13) }]} />
          </MotionView>
        )}
      </View>
      {isOwn && <Icon name="check-circle" size={18} color="primaryInk" />}
      <Text variant="row" style={styles.option}>
        {option}
      </Text>
      <Text variant="row" style={[styles.number, styles.share]}>
        {share}%
      </Text>
      <Text variant="caption" style={[styles.number, styles.count]}>
        {count}
      </Text>
    </>
  );
  // The style for the viewer's own option comes last so that its smaller padding wins over the
  // bar's.
  const style = [
    styles.bar,
    { backgroundColor: colors.fill },
    isOwn && [styles.own, { borderColor: colors.primaryInk }],
  ];
  // The added words replace the selected state, which only the pressable variant sets.
  if (!onPress)
    return (
      <View
        role="img"
        aria-label={isOwn ? `${accessibilityText}, your vote` : accessibilityText}
        style={style}
      >
        {content}
      </View>
    );
  return (
    <PressableScale
      accessibilityLabel={accessibilityText}
      accessibilityState={{ selected: isOwn }}
      haptic="select"
      scaleTo={0.98}
      onPress={onPress}
      style={style}
    >
      {content}
    </PressableScale>
  );
}

/**
 * Hidden overflow cuts off the fill outside the bar. Digits of equal width and a minimum width for
 * the count keep the numbers aligned between bars.
 */
const styles = StyleSheet.create({
  bar: {
    minHeight: 44,
    borderRadius: 10,
    overflow: 'hidden',
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
    paddingVertical: 6,
  },
  // The border grows inwards to avoid a layout shift.
  own: {
    borderWidth: BORDER_WIDTH,
    paddingHorizontal: SPACING.md - BORDER_WIDTH,
    paddingVertical: 6 - BORDER_WIDTH,
  },
  track: { ...StyleSheet.absoluteFill },
  fill: { position: 'absolute', top: 0, bottom: 0, left: 0 },
  back: { position: 'absolute', top: 0, bottom: 0, right: '100%', width: SPRING_OVERSHOOT },
  option: { flex: 1, minWidth: 0 },
  number: { fontVariant: ['tabular-nums'], textAlign: 'right' },
  share: { fontWeight: '800' },
  count: { minWidth: 24 },
});
