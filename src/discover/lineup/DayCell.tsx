/*
 * Draws one pressable day whose look is decided entirely by its props; it keeps no state, and a
 * press hands the day back through `onSelect`. Selection outranks today, and today outranks having
 * events, both in the text color and in the circle.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import { rovingTabIndex } from '../../ui/rovingFocus';
import { Text } from '../../ui/Text';
import { dayLabel, dayOfMonth } from './lineupDays';

export interface DayCellProps {
  day: string;
  isSelected: boolean;
  /**
   * Colors the circle's border and the number. On a day that is also selected, the selected colors
   * replace both.
   */
  isToday: boolean;
  /**
   * Makes the number bold and fills the dot below it. The dot takes the `onPrimary` color on a
   * selected day, since it would vanish against the filled circle otherwise.
   */
  hasEvents: boolean;
  /** Whether this day receives the focus when the user tabs into the grid. */
  isTabStop: boolean;
  onSelect: (day: string) => void;
}

/** Day in the month's grid. */
export function DayCell({ day, isSelected, isToday, hasEvents, isTabStop, onSelect }: DayCellProps) {
  const colors = useColors();
  // Later entries in the style lists win, so hovering over a selected day doesn't change its
  // background.
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={dayLabel(day, isToday, hasEvents)}
      accessibilityState={{ selected: isSelected }}
      aria-pressed={isSelected}
      tabIndex={rovingTabIndex(isTabStop)}
      onPress={() => onSelect(day)}
      style={styles.cell}
    >
      {({ hovered }: { pressed: boolean; hovered?: boolean }) => (
        <View
          style={[
            styles.circle,
            hovered && { backgroundColor: colors.fill },
            isToday && { borderColor: colors.primary },
            isSelected && { backgroundColor: colors.primary, borderColor: colors.primary },
          ]}
        >
          <Text
            variant="cardBody"
            color={isSelected ? 'onPrimary' : isToday ? 'primaryInk' : hasEvents ? 'text' : 'muted'}
            style={[styles.number, hasEvents && styles.bold, (isSelected || isToday) && styles.heavy]}
          >
            {dayOfMonth(day)}
          </Text>
          <View
            style={[
              styles.dot,
              hasEvents && { backgroundColor: isSelected ? colors.onPrimary : colors.primary },
            ]}
          />
        </View>
      )}
    </Pressable>
  );
}

/**
 * The circle has a transparent border and the dot keeps its size without a color, so nothing
 * shifts when a day becomes today, is selected or gets events.
 */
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
