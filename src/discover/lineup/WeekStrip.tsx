import { useEffect, useEffectEvent, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { FOCUS_RING_SPACE, GUTTER, SPACING, useColors } from '../../theme';
import { useColumnWidth } from '../../ui/Column';
import { PressableScale } from '../../ui/PressableScale';
import type { CalendarMonth } from '../../ui/pickers/month';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { Text } from '../../ui/Text';
import { dayLabel, dayOfMonth, isDayInMonth, monthNameOf, weekdayNameOf, weekStripDays } from './lineupDays';

interface Props {
  month: CalendarMonth;
  selected: string;
  today: string;
  daysWithEvents: ReadonlySet<string>;
  onSelect: (day: string) => void;
}

/** Row of the days around today, scrolled to the selected day. For another month, shows all its days. */
export function WeekStrip({ month, selected, today, daysWithEvents, onSelect }: Props) {
  const colors = useColors();
  const scrollRef = useRef<ScrollViewInstance>(null);
  const width = Math.min(64, Math.floor((useColumnWidth() - 2 * GUTTER) / 7));
  const days = weekStripDays(month, today);
  const first = [selected, today].find((day) => days.includes(day)) ?? days[0];
  const showFirst = () =>
    scrollRef.current?.scrollTo({ x: days.indexOf(first) * (width + SPACING.sm), animated: false });
  const onDaysChange = useEffectEvent(showFirst);
  useEffect(() => void onDaysChange(), [days[0]]);
  const label = isDayInMonth(today, month) ? 'Days around today' : `Days of ${monthNameOf(days[0])}`;
  return (
    <ScrollView
      ref={scrollRef}
      horizontal
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      onLayout={showFirst}
      style={styles.strip}
      contentContainerStyle={styles.inside}
    >
      <View role="group" aria-label={label} {...arrowKeyNavigation} style={styles.days}>
        {days.map((day) => {
          const isSelected = day === selected;
          const isToday = day === today;
          const hasEvents = daysWithEvents.has(day);
          const ink = isSelected ? 'onPrimary' : isToday ? 'primaryInk' : 'text';
          return (
            <PressableScale
              key={day}
              accessibilityLabel={dayLabel(day, isToday, hasEvents)}
              accessibilityState={{ selected: isSelected }}
              aria-pressed={isSelected}
              tabIndex={rovingTabIndex(day === first)}
              haptic="select"
              onPress={() => onSelect(day)}
              style={[
                styles.day,
                { width, minHeight: width + 10, backgroundColor: isSelected ? colors.primary : colors.fill },
                isToday && { borderColor: colors.primary },
              ]}
            >
              <Text variant="small" color={isSelected ? 'onPrimary' : 'muted'}>
                {weekdayNameOf(day)[0]}
              </Text>
              <Text variant="number" color={ink} style={styles.number}>
                {dayOfMonth(day)}
              </Text>
              <View
                style={[
                  styles.dot,
                  hasEvents && { backgroundColor: isSelected ? colors.onPrimary : colors.primary },
                ]}
              />
            </PressableScale>
          );
        })}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  strip: { flexGrow: 0, marginVertical: -FOCUS_RING_SPACE },
  inside: { paddingHorizontal: GUTTER, paddingVertical: FOCUS_RING_SPACE },
  days: { flexDirection: 'row', gap: SPACING.sm },
  day: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    borderWidth: 1.5,
    borderColor: 'transparent',
  },
  number: { lineHeight: 22 },
  dot: { width: 5, height: 5, borderRadius: 3, marginTop: 2 },
});
