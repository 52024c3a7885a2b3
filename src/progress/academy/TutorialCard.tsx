import { StyleSheet, View } from 'react-native';
import type { Tutorial } from '../../shell/tutorials/tutorials';
import { GUTTER, ROW_GAP, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface TutorialCardProps {
  tutorial: Tutorial;
  isDone: boolean;
  /** The first tutorial that isn't completed; it is highlighted. */
  isNext: boolean;
  onStart: (id: string) => void;
}

export function TutorialCard({ tutorial, isDone, isNext, onStart }: TutorialCardProps) {
  const colors = useColors();
  const { id, title, icon, color, duration, steps } = tutorial;
  const length = `${duration}, ${steps.length} steps`;
  const start = () => onStart(id);
  if (isDone)
    return (
      <PressableScale accessibilityLabel={`REPLAY ${title}, completed`} onPress={start} style={styles.done}>
        <View style={[styles.check, { backgroundColor: colors.soft(SIGNAL_COLORS.success) }]}>
          <Icon name="check" size={14} color={colors.softInk(SIGNAL_COLORS.success)} />
        </View>
        <Text color="muted" numberOfLines={2} style={styles.words}>
          {title}
        </Text>
        <Icon name="refresh-cw" size={14} color="muted" />
        <Text variant="label" color="muted">
          REPLAY
        </Text>
      </PressableScale>
    );
  const ink = isNext ? colors.onPrimary : colors.text;
  return (
    <PressableScale
      accessibilityLabel={`START ${title}, ${length}`}
      onPress={start}
      scaleTo={0.96}
      style={[
        styles.card,
        isNext
          ? [styles.next, { backgroundColor: colors.tint, borderColor: colors.tintLine }]
          : { borderColor: colors.edge },
      ]}
    >
      <View style={[styles.tile, isNext && styles.large, { backgroundColor: colors.soft(color) }]}>
        <Icon name={icon} size={isNext ? 24 : 20} color={colors.softInk(color)} />
      </View>
      <View style={styles.words}>
        <Text variant={isNext ? 'heading' : 'row'} role="none" numberOfLines={2}>
          {title}
        </Text>
        <View style={styles.length}>
          <Icon name="clock" size={12} color="muted" />
          <Text variant="small">{`${duration} · ${steps.length} steps`}</Text>
        </View>
      </View>
      <View style={[styles.start, { backgroundColor: isNext ? colors.primary : colors.fillStrong }]}>
        <Icon name="play" size={14} color={ink} />
        <Text variant="label" color={ink} style={styles.heavy}>
          START
        </Text>
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  done: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, borderRadius: 8 },
  check: {
    width: 24,
    height: 24,
    marginLeft: SPACING.xs,
    marginRight: SPACING.sm,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  card: {
    minHeight: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: 10,
    paddingHorizontal: ROW_GAP,
    borderRadius: 18,
    borderWidth: 1,
  },
  next: { minHeight: 80 },
  tile: { width: 44, height: 44, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  large: { width: 52, height: 52, borderRadius: 14 },
  length: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  start: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: GUTTER,
    borderRadius: 22,
  },
  heavy: { fontWeight: '800' },
});
