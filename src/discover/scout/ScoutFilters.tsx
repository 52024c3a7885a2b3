import { View } from 'react-native';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { ToastObstacle } from '../../ui/toast/ToastObstacle';
import { CustomRadiusChip } from './CustomRadiusChip';
import { radiusLabel, SCOUT_CATEGORY_OPTIONS, SCOUT_RADII, type ScoutCategory } from './scoutOptions';

const RADIUS_OPTIONS = SCOUT_RADII.map((km) => ({ key: String(km), label: radiusLabel(km) }));

export interface ScoutFiltersProps {
  activeCategory: ScoutCategory;
  setActiveCategory: (category: ScoutCategory) => void;
  radiusKm: number;
  setRadiusKm: (km: number) => void;
}

/** Filters for category and radius. */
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
        options={SCOUT_CATEGORY_OPTIONS}
        value={activeCategory}
        onChange={setActiveCategory}
      />
      <ChipRow
        label="Radius"
        options={RADIUS_OPTIONS}
        value={String(radiusKm)}
        onChange={(km) => setRadiusKm(Number(km))}
        small
        after={<CustomRadiusChip radiusKm={radiusKm} setRadiusKm={setRadiusKm} />}
      />
      <ToastObstacle />
    </View>
  );
}
