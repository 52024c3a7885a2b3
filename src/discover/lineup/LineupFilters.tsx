/*
 * Puts the choice of events and the choice of category side by side and reports both through
 * `setFilter`. It holds no selection of its own, so a pill or chip changes its look only after the
 * owner passes the new filter down.
 */
import { StyleSheet, View } from 'react-native';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../../eventkit/categories';
import { SPACING, useRoles } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { Pill } from '../../ui/Pill';
import { ToastsBelow } from '../../ui/toast/ToastsBelow';
import { LINEUP_FILTERS } from './days';
import type { Lineup } from './useLineup';

/**
 * Doesn't depend on props, so it is computed a single time for all renders.
 */
const CATEGORIES = CATEGORY_KEYS.map((key) => {
  const { label, icon, color } = CATEGORY_CONFIG[key];
  // "All" is given a grid icon here and carries no color, unlike the real categories.
  return key === 'all' ? { key, label, icon: 'grid' } : { key, label, icon, color };
});
/**
 * The options while the category is "all". Once another one is chosen, the full list is used,
 * which brings "all" back as the way out.
 */
const WITHOUT_ALL = CATEGORIES.filter(({ key }) => key !== 'all');

/** Which events the days list: own or free ones, then the category, in one row. */
export function LineupFilters({ filter, setFilter }: Pick<Lineup, 'filter' | 'setFilter'>) {
  const roles = useRoles();
  // The spread keeps the other half of the filter: from "all" and "all", pressing another pill
  // changes `which` and leaves `category` at "all". The tab stop follows the selected pill.
  return (
    <View>
      <ChipRow
        label="Category"
        all="all"
        dense
        options={filter.category === 'all' ? WITHOUT_ALL : CATEGORIES}
        value={filter.category}
        onChange={(category) => setFilter({ ...filter, category })}
        before={
          <>
            <View role="radiogroup" aria-label="Which events" {...choiceKeys} style={styles.group}>
              {LINEUP_FILTERS.map(({ key, label }) => (
                <Pill
                  key={key}
                  role="radio"
                  label={label}
                  soft
                  dense
                  quiet={key === 'all'}
                  selected={key === filter.which}
                  tabIndex={tabStop(key === filter.which)}
                  onPress={() => setFilter({ ...filter, which: key })}
                />
              ))}
            </View>
            <View style={[styles.line, { backgroundColor: roles.line }]} />
          </>
        }
      />
      <ToastsBelow />
    </View>
  );
}

const styles = StyleSheet.create({
  group: { flexDirection: 'row', gap: SPACING.sm },
  line: { width: 1, height: 20 },
});
