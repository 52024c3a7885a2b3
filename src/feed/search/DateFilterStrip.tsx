import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Pill } from '../../ui/Pill';
import { DATE_FILTER_OPTIONS, type DateFilterValue, type DateRange, dateFilterToRange } from './dateFilter';

export interface DateFilterStripProps {
  value?: DateFilterValue;
  onChange: (value: DateFilterValue, range: DateRange | null) => void;
}

/** When: the days that the feed is narrowed to. */
export function DateFilterStrip({ value = 'any', onChange }: DateFilterStripProps) {
  return (
    <View role="radiogroup" aria-label="When" style={styles.row}>
      {DATE_FILTER_OPTIONS.map((option) => (
        <Pill
          key={option.value}
          soft
          role="radio"
          label={option.label}
          selected={option.value === value}
          onPress={() => onChange(option.value, dateFilterToRange(option.value))}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: SPACING.sm } });
