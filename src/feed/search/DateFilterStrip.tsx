import type { ReactNode } from 'react';
import { ChipRow } from '../../ui/ChipRow';
import { DATE_FILTER_OPTIONS, type DateFilterValue, type DateRange, dateFilterToRange } from './dateFilter';

const OPTIONS = DATE_FILTER_OPTIONS.map(({ value, label }) => ({ key: value, label }));

export interface DateFilterStripProps {
  value?: DateFilterValue;
  onChange: (value: DateFilterValue, range: DateRange | null) => void;
  /** How far the strip reaches beyond its column. */
  bleed?: number;
  /** What follows in the same strip. */
  after?: ReactNode;
}

/** When: the days that the feed is narrowed to. */
export function DateFilterStrip({ value = 'any', onChange, bleed = 0, after }: DateFilterStripProps) {
  return (
    <ChipRow
      soft
      label="When"
      options={OPTIONS}
      value={value}
      onChange={(chosen) => onChange(chosen, dateFilterToRange(chosen))}
      bleed={bleed}
      gutter={bleed}
      after={after}
    />
  );
}
