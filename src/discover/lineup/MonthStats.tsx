import { StatRow } from '../../ui/StatRow';
import type { monthFigures } from './days';

/** A month in four numbers. */
export function MonthStats({ figures }: { figures: ReturnType<typeof monthFigures> }) {
  return (
    <StatRow
      stats={[
        { label: 'Zuzez', value: figures.total.toLocaleString('en-ZA') },
        { label: 'Locked In', value: figures.going.toLocaleString('en-ZA') },
        { label: 'Vibes', value: figures.categories },
        { label: 'Free', value: figures.hasFree ? 'Yes' : 'No' },
      ]}
    />
  );
}
