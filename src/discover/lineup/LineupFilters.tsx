import { View } from 'react-native';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../../eventkit/categories';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { ToastsBelow } from '../../ui/toast/ToastsBelow';
import { LINEUP_FILTERS } from './days';
import type { Lineup } from './useLineup';

const CATEGORIES = CATEGORY_KEYS.map((key) => {
  const { label, icon, color } = CATEGORY_CONFIG[key];
  return key === 'all' ? { key, label, icon: 'grid' } : { key, label, icon, color };
});

/** Which events the days list. */
export function LineupFilters({ filter, setFilter }: Pick<Lineup, 'filter' | 'setFilter'>) {
  return (
    <View style={{ gap: SPACING.sm }}>
      <ChipRow
        label="Which events"
        all="all"
        options={LINEUP_FILTERS}
        value={filter.which}
        onChange={(which) => setFilter({ ...filter, which })}
      />
      <ChipRow
        label="Category"
        all="all"
        options={CATEGORIES}
        value={filter.category}
        onChange={(category) => setFilter({ ...filter, category })}
      />
      <ToastsBelow />
    </View>
  );
}
