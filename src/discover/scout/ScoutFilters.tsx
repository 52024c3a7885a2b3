import { View } from 'react-native';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { ToastsBelow } from '../../ui/toast/ToastsBelow';
import { CustomRadiusChip } from './CustomRadiusChip';
import { categoryOptions, radiusLabel, SCOUT_RADII, type ScoutCategory } from './scoutChoices';

const radii = SCOUT_RADII.map((km) => ({ key: String(km), label: radiusLabel(km) }));

export interface ScoutFiltersProps {
  activeCategory: ScoutCategory;
  setActiveCategory: (category: ScoutCategory) => void;
  radiusKm: number;
  setRadiusKm: (km: number) => void;
}

/** What to look for, and how far. */
export function ScoutFilters({
  activeCategory,
  setActiveCategory,
  radiusKm,
  setRadiusKm,
}: ScoutFiltersProps) {
  return (
    <View style={{ gap: SPACING.sm }}>
      <ChipRow
        label="Category"
        all="All"
        options={categoryOptions}
        value={activeCategory}
        onChange={setActiveCategory}
      />
      <ChipRow
        label="Radius"
        options={radii}
        value={String(radiusKm)}
        onChange={(km) => setRadiusKm(Number(km))}
        small
        after={<CustomRadiusChip radiusKm={radiusKm} setRadiusKm={setRadiusKm} />}
      />
      <ToastsBelow />
    </View>
  );
}
