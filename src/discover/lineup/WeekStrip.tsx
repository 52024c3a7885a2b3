import { useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { GUTTER, RING, SPACING, useRoles } from '../../theme';
import { useColumn } from '../../ui/Column';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { dayLabel, dayNumber, daysAround, weekday } from './days';

interface Props {
  selected: string;
  today: string;
  /** The days that have events. */
  dots: ReadonlySet<string>;
  onSelect: (day: string) => void;
}

/** The days around today, today first in view. */
export function WeekStrip({ selected, today, dots, onSelect }: Props) {
  const roles = useRoles();
  const strip = useRef<ScrollView>(null);
  const width = Math.min(64, Math.floor((useColumn() - 2 * GUTTER) / 7));
  const days = daysAround(today);
  const first = days.includes(selected) ? selected : today;
  return (
    <ScrollView
      ref={strip}
      horizontal
      showsHorizontalScrollIndicator={false}
      onLayout={() =>
        strip.current?.scrollTo({ x: days.indexOf(first) * (width + SPACING.sm), animated: false })
      }
      style={styles.strip}
      contentContainerStyle={styles.inside}
    >
      <View role="group" aria-label="Days around today" {...choiceKeys} style={styles.days}>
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
