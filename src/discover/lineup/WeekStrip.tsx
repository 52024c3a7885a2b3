import { useEffect, useEffectEvent, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { GUTTER, RING, SPACING, useRoles } from '../../theme';
import { useColumn } from '../../ui/Column';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { PressableScale } from '../../ui/PressableScale';
import type { Month } from '../../ui/pickers/month';
import { Text } from '../../ui/Text';
import { dayLabel, dayNumber, daysInSight, isInMonth, monthName, weekday } from './days';

interface Props {
  month: Month;
  selected: string;
  today: string;
  /** The days that have events. */
  dots: ReadonlySet<string>;
  onSelect: (day: string) => void;
}

/** The days around today, today first in view; of another month its own. */
export function WeekStrip({ month, selected, today, dots, onSelect }: Props) {
  const roles = useRoles();
  const strip = useRef<ScrollViewInstance>(null);
  const width = Math.min(64, Math.floor((useColumn() - 2 * GUTTER) / 7));
  const days = daysInSight(month, today);
  const first = [selected, today].find((day) => days.includes(day)) ?? days[0];
  const showFirst = () =>
    strip.current?.scrollTo({ x: days.indexOf(first) * (width + SPACING.sm), animated: false });
  const onOtherDays = useEffectEvent(showFirst);
  useEffect(() => void onOtherDays(), [days[0]]);
  const label = isInMonth(today, month) ? 'Days around today' : `Days of ${monthName(days[0])}`;
  return (
    <ScrollView
      ref={strip}
      horizontal
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      onLayout={showFirst}
      style={styles.strip}
      contentContainerStyle={styles.inside}
    >
      <View role="group" aria-label={label} {...choiceKeys} style={styles.days}>
        {days.map((day) => {
          const isSelected = day === selected;
          const isToday = day === today;
          const hasEvents = dots.has(day);
          const ink = isSelected ? 'onPrimary' : isToday ? 'primaryInk' : 'text';
          return (
            <PressableScale
              key={day}
              accessibilityLabel={dayLabel(day, isToday, hasEvents)}
              accessibilityState={{ selected: isSelected }}
              aria-pressed={isSelected}
              tabIndex={tabStop(day === first)}
              haptic="select"
              onPress={() => onSelect(day)}
              style={[
                styles.day,
                { width, minHeight: width + 10, backgroundColor: isSelected ? roles.primary : roles.fill },
                isToday && { borderColor: roles.primary },
              ]}
            >
              <Text variant="small" color={isSelected ? 'onPrimary' : 'muted'}>
                {weekday(day)[0]}
              </Text>
              <Text variant="number" color={ink} style={styles.number}>
                {dayNumber(day)}
              </Text>
              <View
                style={[
                  styles.dot,
                  hasEvents && { backgroundColor: isSelected ? roles.onPrimary : roles.primary },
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
  strip: { flexGrow: 0, marginVertical: -RING },
  inside: { paddingHorizontal: GUTTER, paddingVertical: RING },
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
