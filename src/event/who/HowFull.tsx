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

/** How many go, of how many there is room for, and who they are. A tap names them. */
export function HowFull({ page, onPress }: OfPage & { onPress: () => void }) {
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
  return (
    <PressableScale
      accessibilityLabel={[isCounted && `${going} ${rest}`, isCounted && places, facesText(page)]
        .filter(Boolean)
        .join(', ')}
      scaleTo={0.98}
      onPress={onPress}
      style={styles.block}
    >
      {isCounted && (
        <View style={styles.line}>
          <Text variant="body" color="muted" numberOfLines={1} style={styles.count}>
            <AnimatedCounter value={going} color="text" />
            {` ${rest}`}
          </Text>
          {!!places && (
            <Text variant="row" color={ink}>
              {places}
            </Text>
          )}
        </View>
      )}
      {isCounted && capacity > 0 && (
        <ProgressBar
          value={going / capacity}
          label="Places taken"
          color={isSoldOut ? roles.danger : roles.primary}
        />
      )}
      {(going > 0 || !hasStarted) && <Faces page={page} />}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.sm, borderRadius: 14 },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  count: { flex: 1 },
});
