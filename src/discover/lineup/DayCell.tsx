import { Pressable, StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';
import { tabStop } from '../../ui/choiceKeys';
import { Text } from '../../ui/Text';
import { dayLabel, dayNumber } from './days';

export interface DayCellProps {
  day: string;
  isSelected: boolean;
  isToday: boolean;
  hasEvents: boolean;
  /** Where the keyboard enters the days. */
  isStop: boolean;
  onSelect: (day: string) => void;
}

/** A day of the month's grid. */
export function DayCell({ day, isSelected, isToday, hasEvents, isStop, onSelect }: DayCellProps) {
  const roles = useRoles();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={dayLabel(day, isToday, hasEvents)}
      accessibilityState={{ selected: isSelected }}
      aria-pressed={isSelected}
      tabIndex={tabStop(isStop)}
      onPress={() => onSelect(day)}
      style={styles.cell}
    >
      {({ hovered }: { pressed: boolean; hovered?: boolean }) => (
        <View
          style={[
            styles.circle,
            hovered && { backgroundColor: roles.fill },
            isToday && { borderColor: roles.primary },
            isSelected && { backgroundColor: roles.primary, borderColor: roles.primary },
          ]}
        >
          <Text
            variant="cardBody"
            color={isSelected ? 'onPrimary' : isToday ? 'primaryInk' : hasEvents ? 'text' : 'muted'}
            style={[styles.number, hasEvents && styles.bold, (isSelected || isToday) && styles.heavy]}
          >
            {dayNumber(day)}
          </Text>
          <View
            style={[
              styles.dot,
              hasEvents && { backgroundColor: isSelected ? roles.onPrimary : roles.primary },
            ]}
          />
        </View>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  cell: { flex: 1, minHeight: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  circle: {
    width: 40,
    height: 40,
    borderRadius: 20,
    borderWidth: 1.5,
    borderColor: 'transparent',
    alignItems: 'center',
    justifyContent: 'center',
  },
  number: { lineHeight: 18, fontVariant: ['tabular-nums'] },
  bold: { fontWeight: '700' },
  heavy: { fontWeight: '900' },
  dot: { width: 4, height: 4, borderRadius: 2, marginTop: 1 },
});
