/*
 * Draws one answer as a bar whose fill shows its part of all votes. The track reports its width
 * after layout, and a fill of that full width is then shifted left until only the share remains
 * visible. Later changes of the count move the fill through the glide hook. The same content is
 * wrapped in a pressable or a plain view, depending on whether a press handler is given.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { MotionView } from '../../ui/motion/MotionView';
import { useGlide } from '../../ui/motion/useGlide';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { shareOf, votesText } from './share';

interface PollBarProps {
  option: string;
  count: number;
  /** Of the whole poll. */
  total: number;
  /** The viewer chose it. */
  isOwn: boolean;
  /** Without it the vote is final. */
  onPress?: () => void;
}

/** A spring swings beyond its end: the fill reaches back so far. */
const BEYOND = 40;
/**
 * Also taken off the padding of the viewer's own bar: 1.5 of border and 4.5 of padding make up the
 * usual 6.
 */
const EDGE = 1.5;

/** One answer of a poll, with its share and how many gave it. */
export function PollBar({ option, count, total, isOwn, onPress }: PollBarProps) {
  const roles = useRoles();
  // Stays 0 until the track is laid out, and no fill is drawn before that.
  const [width, setWidth] = useState(0);
  const [isPlaced, setPlaced] = useState(false);
  // Runs after the render that first has a width, so that render still counts as not placed and
  // the fill's first position can be told from later moves.
  useEffect(() => {
    if (width) setPlaced(true);
  }, [width]);
  const share = shareOf(count, total);
  // With a width of 300 and 1 of 4 votes, the offset is -225 and 75 remain visible. Without votes
  // the ratio is set to 0 rather than dividing by zero, which hides the whole fill.
  const glide = useGlide(-width * (1 - (total > 0 ? count / total : 0)), 'x', !isPlaced);
  const spoken = `${option}, ${share}%, ${votesText(count)}`;
  // The track comes first so that it lies behind the texts. It is hidden from screen readers, as
  // the label already speaks the numbers.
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
              { width, backgroundColor: alpha(roles.primary, isOwn ? 0.32 : 0.13) },
              glide,
            ]}
          >
            <View style={[styles.back, { backgroundColor: alpha(roles.primary, isOwn ? 0.32 : 0.13) }]} />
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
  const style = [
    styles.bar,
    { backgroundColor: roles.fill },
    isOwn && [styles.own, { borderColor: roles.primaryInk }],
  ];
  // A view has no selected state here, so the viewer's own vote is added to the spoken text.
  if (!onPress)
    return (
      <View role="img" aria-label={isOwn ? `${spoken}, your vote` : spoken} style={style}>
        {content}
      </View>
    );
  return (
    <PressableScale
      accessibilityLabel={spoken}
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
 * Clipping the bar hides the shifted part of the fill and the strip to its left.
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
  // The border grows inwards, so that nothing moves.
  own: { borderWidth: EDGE, paddingHorizontal: SPACING.md - EDGE, paddingVertical: 6 - EDGE },
  track: { ...StyleSheet.absoluteFill },
  fill: { position: 'absolute', top: 0, bottom: 0, left: 0 },
  back: { position: 'absolute', top: 0, bottom: 0, right: '100%', width: BEYOND },
  option: { flex: 1, minWidth: 0 },
  number: { fontVariant: ['tabular-nums'], textAlign: 'right' },
  share: { fontWeight: '800' },
  count: { minWidth: 24 },
});
