import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { spotsText } from '../../eventkit/eventText';
import { SPACING, useRoles } from '../../theme';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { PressableScale } from '../../ui/PressableScale';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';
import { Faces, facesText } from './Faces';

const FEW = 10;

interface HowFullProps extends OfPage {
  /** How many came, while the event runs. */
  came?: number;
  onPress: () => void;
  /** Between the counts and the faces. */
  children?: ReactNode;
}

/** How many go, of how many there is room for, and who they are. A tap names them. */
export function HowFull({ page, came, onPress, children }: HowFullProps) {
  const roles = useRoles();
  const { event, capacity, spotsLeft, isSoldOut, isOver, isCancelled, hasStarted } = page;
  const { going } = event;
  // Afterwards the recap counts.
  const isCounted = !isOver;
  const rest = capacity ? `of ${capacity} locked in` : 'locked in';
  const isFew = spotsLeft !== null && spotsLeft < FEW;
  const left = spotsLeft === null ? '' : spotsText(spotsLeft);
  const places = isCancelled ? '' : isSoldOut ? 'Sold out' : left;
  const ink = isSoldOut ? roles.ink(roles.danger) : isFew ? roles.ink(roles.warning) : 'muted';
  const isRunning = came !== undefined;
  const bar = capacity > 0 && (
    <ProgressBar
      value={going / capacity}
      solid={isRunning ? came / capacity : undefined}
      label="Places taken"
      color={isSoldOut && !isRunning ? roles.danger : roles.primary}
      height={8}
    />
  );
  const counts = isCounted && (
    <>
      {isRunning && bar}
      <View style={styles.line}>
        <Text variant="body" color="muted" style={styles.count}>
          <AnimatedCounter value={going} color="text" />
          {` ${rest}`}
        </Text>
        {!!places && (
          <Text variant="row" color={ink}>
            {places}
          </Text>
        )}
      </View>
      {!isRunning && bar}
    </>
  );
  const countsLabel = isCounted ? [`${going} ${rest}`, places] : [];
  const faces = (going > 0 || !hasStarted) && <Faces page={page} />;
  const part = { scaleTo: 0.98, onPress, style: styles.block };
  if (!children)
    return (
      <PressableScale
        {...part}
        accessibilityLabel={[...countsLabel, facesText(page)].filter(Boolean).join(', ')}
      >
        {counts}
        {faces}
      </PressableScale>
    );
  return (
    <>
      <PressableScale {...part} accessibilityLabel={countsLabel.filter(Boolean).join(', ')}>
        {counts}
      </PressableScale>
      {children}
      {faces && (
        <PressableScale {...part} accessibilityLabel={facesText(page)}>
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
