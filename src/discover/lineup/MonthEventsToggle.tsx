import { StyleSheet } from 'react-native';
import { GUTTER, ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { eventCountText, firstDayOfMonth, monthNameOf } from './lineupDays';
import type { LineupState } from './useLineup';

/** Expands the events of the whole month. */
export function MonthEventsToggle({ lineup }: { lineup: LineupState }) {
  const { month, monthStats, filter, monthEvents, isMonthListed, toggleMonth } = lineup;
  const colors = useColors();
  const title = `All of ${monthNameOf(firstDayOfMonth(month)).slice(0, 3)}`;
  const isNarrowed = filter.which !== 'all' || filter.category !== 'all';
  // Use the counts per day only without a filter, since they include all events.
  const total = !isNarrowed
    ? monthStats.total
    : monthEvents.state === 'ready'
      ? monthEvents.total
      : undefined;
  const count = total === undefined ? '' : eventCountText(total);
  return (
    <PressableScale
      accessibilityLabel={[title, count].filter(Boolean).join(', ')}
      accessibilityState={{ expanded: isMonthListed }}
      aria-expanded={isMonthListed}
      scaleTo={0.98}
      onPress={toggleMonth}
      style={[styles.row, { borderTopColor: colors.line }]}
    >
      <Icon name="calendar" size={18} color="muted" />
      <Text variant="row" style={styles.title}>
        {title}
      </Text>
      <Text variant="caption">{count}</Text>
      <Icon name={isMonthListed ? 'chevron-up' : 'chevron-down'} size={17} color="muted" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    marginTop: GUTTER,
    marginHorizontal: -GUTTER,
    paddingHorizontal: GUTTER,
    borderTopWidth: 1,
  },
  title: { flex: 1, minWidth: 0 },
});
