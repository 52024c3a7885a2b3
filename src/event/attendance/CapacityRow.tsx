import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { spotsText } from '../../eventkit/eventText';
import { SPACING, useColors } from '../../theme';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { PressableScale } from '../../ui/PressableScale';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';
import { GoingFaces, goingText } from './GoingFaces';

const MAX_FEW_SPOTS = 10;

interface CapacityRowProps extends EventPageProps {
  /** Number of people who have arrived. Undefined unless the event is running. */
  arrivedCount?: number;
  onPress: () => void;
  /** Shown between the counts and the profile pictures. */
  children?: ReactNode;
}

/** Shows how many people are going, the capacity and some profile pictures. A tap opens the list. */
export function CapacityRow({ page, arrivedCount, onPress, children }: CapacityRowProps) {
  const colors = useColors();
  const { event, capacity, spotsLeft, isSoldOut, isOver, isCancelled, hasStarted } = page;
  const { going } = event;
  // After the event, the recap shows the counts.
  const showsCounts = !isOver;
  const capacitySuffix = capacity ? `of ${capacity} locked in` : 'locked in';
  const isAlmostFull = spotsLeft !== null && spotsLeft < MAX_FEW_SPOTS;
  const left = spotsLeft === null ? '' : spotsText(spotsLeft);
  const capacityText = isCancelled ? '' : isSoldOut ? 'Sold out' : left;
  const ink = isSoldOut ? colors.ink(colors.danger) : isAlmostFull ? colors.ink(colors.warning) : 'muted';
  const isRunning = arrivedCount !== undefined;
  const bar = capacity > 0 && (
    <ProgressBar
      value={going / capacity}
      solid={isRunning ? arrivedCount / capacity : undefined}
      label="Places taken"
      color={isSoldOut && !isRunning ? colors.danger : colors.primary}
      height={8}
    />
  );
  const counts = showsCounts && (
    <>
      {isRunning && bar}
      <View style={styles.line}>
        <Text variant="body" color="muted" style={styles.count}>
          <AnimatedCounter value={going} color="text" />
          {` ${capacitySuffix}`}
        </Text>
        {!!capacityText && (
          <Text variant="row" color={ink}>
            {capacityText}
          </Text>
        )}
      </View>
      {!isRunning && bar}
    </>
  );
  const countsLabel = showsCounts ? [`${going} ${capacitySuffix}`, capacityText] : [];
  const faces = (going > 0 || !hasStarted) && <GoingFaces page={page} />;
  const pressableProps = { scaleTo: 0.98, onPress, style: styles.block };
  if (!children)
    return (
      <PressableScale
        {...pressableProps}
        accessibilityLabel={[...countsLabel, goingText(page)].filter(Boolean).join(', ')}
      >
        {counts}
        {faces}
      </PressableScale>
    );
  return (
    <>
      <PressableScale {...pressableProps} accessibilityLabel={countsLabel.filter(Boolean).join(', ')}>
        {counts}
      </PressableScale>
      {children}
      {faces && (
        <PressableScale {...pressableProps} accessibilityLabel={goingText(page)}>
          {faces}
        </PressableScale>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.sm, borderRadius: 14 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACING.sm },
  count: { flexGrow: 1 },
});
