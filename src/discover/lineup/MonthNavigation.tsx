import { StyleSheet, View } from 'react-native';
import { MONTHS } from '../../core/time/dates';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { FadeInView } from '../../ui/motion/FadeInView';
import { PressableScale } from '../../ui/PressableScale';
import type { CalendarMonth } from '../../ui/pickers/month';
import { Text } from '../../ui/Text';

interface Props {
  month: CalendarMonth;
  /** Moves by this number of months. */
  onSwitchMonth: (by: number) => void;
  /** Returns to today; omitted while the current month is shown. */
  onToday?: () => void;
  /** For narrow layouts, where the month can be collapsed. */
  expansion?: { isOpen: boolean; onToggle: () => void };
}

export function MonthNavigation({ month, onSwitchMonth, onToday, expansion }: Props) {
  const name = `${MONTHS[month.month]} ${month.year}`;
  const title = (
    <Text variant="heading" accessibilityLiveRegion="polite" numberOfLines={2} style={styles.name}>
      {name}
    </Text>
  );
  return (
    <View style={styles.bar}>
      <FadeInView key={name} direction="none" duration={180} style={styles.start}>
        {expansion ? (
          <PressableScale
            accessibilityLabel={`${name}, whole month`}
            accessibilityState={{ expanded: expansion.isOpen }}
            aria-expanded={expansion.isOpen}
            onPress={expansion.onToggle}
            style={styles.title}
          >
            {title}
            <Icon name={expansion.isOpen ? 'chevron-up' : 'chevron-down'} size={17} color="muted" />
          </PressableScale>
        ) : (
          title
        )}
      </FadeInView>
      {onToday && <Button kind="smallQuiet" label="Today" onPress={onToday} />}
      <View style={styles.arrows}>
        <IconButton
          kind="plain"
          icon="chevron-left"
          iconSize={22}
          label="Previous month"
          onPress={() => onSwitchMonth(-1)}
        />
        <IconButton
          kind="plain"
          icon="chevron-right"
          iconSize={22}
          label="Next month"
          onPress={() => onSwitchMonth(1)}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  start: { flex: 1, minWidth: 0, alignItems: 'flex-start' },
  title: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  name: { flexShrink: 1 },
  // Aligns the icons with the gutter, not their touch areas.
  arrows: { flexDirection: 'row', marginRight: -11 },
});
