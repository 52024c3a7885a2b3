import { StyleSheet, View } from 'react-native';
import { TALENT_OPTIONS } from '../../data/sport/talentConfig';
import { GUTTER, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { SearchField } from '../../ui/SearchField';
import { AGE_GROUPS, TALENT_METRICS } from './talentRanking';
import type { useTalentBoard } from './useTalentBoard';

const TALENT_CATEGORY_OPTIONS = [{ key: 'all', label: 'All talent' }, ...TALENT_OPTIONS];

/** Controls for the ranking metric and filters. */
export function TalentBoardFilters({ board }: { board: ReturnType<typeof useTalentBoard> }) {
  const { metric, category, age, region, name } = board.filter;
  return (
    <View style={styles.filters}>
      <ChipRow
        view
        bleed={GUTTER}
        label="Ranked by"
        options={TALENT_METRICS}
        value={metric}
        onChange={board.setMetric}
      />
      <ChipRow
        bleed={GUTTER}
        label="Category"
        all="all"
        options={TALENT_CATEGORY_OPTIONS}
        value={category}
        onChange={board.setCategory}
        small
      />
      <ChipRow
        bleed={GUTTER}
        label="Age"
        all="all"
        options={AGE_GROUPS}
        value={age}
        onChange={board.setAge}
        small
      />
      <View style={styles.searches}>
        <SearchField
          placeholder="Search by name"
          value={name}
          onChangeText={board.setName}
          style={styles.name}
        />
        <SearchField
          icon="map-pin"
          placeholder="Region"
          value={region}
          onChangeText={board.setRegion}
          style={styles.region}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  filters: { gap: SPACING.sm, paddingTop: SPACING.xs },
  searches: { flexDirection: 'row', gap: SPACING.sm },
  name: { flex: 1.4, minWidth: 0 },
  region: { flex: 1, minWidth: 0 },
});
