import { grouped } from '../../core/text/grouped';
import { StatRow } from '../../ui/StatRow';
import type { monthFigures } from './days';

/** A month in four numbers. */
export function MonthStats({ figures }: { figures: ReturnType<typeof monthFigures> }) {
  return (
    <StatRow
      stats={[
        { label: 'Zuzez', value: grouped(figures.total) },
        { label: 'Locked In', value: grouped(figures.going) },
        { label: 'Vibes', value: figures.categories },
        { label: 'Free', value: figures.hasFree ? 'Yes' : 'No' },
      ]}
    />
  );
}
