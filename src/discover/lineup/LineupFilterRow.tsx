/*
 * Offers two independent choices in one row: which events to list, as radio pills, and their
 * category, as chips. The selection is not kept here: each press passes a complete new filter to
 * `setFilter`, and the row shows it when it comes back as a prop.
 */
import { StyleSheet, View } from 'react-native';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../../eventkit/categories';
import { SPACING, useColors } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Pill } from '../../ui/Pill';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { ToastObstacle } from '../../ui/toast/ToastObstacle';
import { LINEUP_FILTERS } from './lineupDays';
import type { LineupState } from './useLineup';

/**
 * Built once when the module loads, as the options don't depend on the filter.
 */
const CATEGORY_OPTIONS = CATEGORY_KEYS.map((key) => {
  const { label, icon, color } = CATEGORY_CONFIG[key];
  // The "all" entry gets the grid icon and no color, whatever its configuration says.
  return key === 'all' ? { key, label, icon: 'grid' } : { key, label, icon, color };
});
/**
 * Used while no category is chosen, so "all" is offered as an option only when there is a choice
 * to undo.
 */
const SPECIFIC_CATEGORY_OPTIONS = CATEGORY_OPTIONS.filter(({ key }) => key !== 'all');

/** Filters for RSVPs, free events and categories, in one row. */
export function LineupFilterRow({ filter, setFilter }: Pick<LineupState, 'filter' | 'setFilter'>) {
  const colors = useColors();
  // Each handler copies the filter and replaces one field. Choosing a category while `which` is
  // "my_rsvps" therefore keeps "my_rsvps". Only the selected pill is marked as the tab stop of the
  // radio group.
  return (
    <View>
      <ChipRow
        label="Category"
        all="all"
        dense
        options={filter.category === 'all' ? SPECIFIC_CATEGORY_OPTIONS : CATEGORY_OPTIONS}
        value={filter.category}
        onChange={(category) => setFilter({ ...filter, category })}
        before={
          <>
            <View role="radiogroup" aria-label="Which events" {...arrowKeyNavigation} style={styles.group}>
              {LINEUP_FILTERS.map(({ key, label }) => (
                <Pill
                  key={key}
                  role="radio"
                  label={label}
                  soft
                  dense
                  quiet={key === 'all'}
                  selected={key === filter.which}
                  tabIndex={rovingTabIndex(key === filter.which)}
                  onPress={() => setFilter({ ...filter, which: key })}
                />
              ))}
            </View>
            <View style={[styles.line, { backgroundColor: colors.line }]} />
          </>
        }
      />
      <ToastObstacle />
    </View>
  );
}

const styles = StyleSheet.create({
  group: { flexDirection: 'row', gap: SPACING.sm },
  line: { width: 1, height: 20 },
});
