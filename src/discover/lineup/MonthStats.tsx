import { grouped } from '../../core/text/grouped';
import { Skeleton } from '../../ui/Skeleton';
import { StatRow } from '../../ui/StatRow';
import type { Lineup } from './useLineup';

/** A month in four numbers; nothing for a month without events. */
export function MonthStats({
  lineup: { figures, numbers },
}: {
  lineup: Pick<Lineup, 'figures' | 'numbers'>;
}) {
  if (!figures.total) return numbers.state === 'loading' ? <Skeleton height={67} radius={18} /> : null;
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
