import { SPACING } from '../../theme';
import { FiltersHeader } from '../search/FiltersHeader';
import { SliderField } from '../search/SliderField';
import { TraitPills } from '../search/TraitPills';
import { DIRECTORY_TRAITS, INITIAL_AGE_RANGE } from './directoryTraits';
import type { PeopleDirectory } from './usePeopleDirectory';

interface Props {
  directory: PeopleDirectory;
  isTwoPane: boolean;
}

/** Filters by age, appearance and interests. */
export function TraitFilterPanel({ directory, isTwoPane }: Props) {
  const { ages, setAges, description, setDescription } = directory;
  const [min, max] = ages ?? INITIAL_AGE_RANGE;
  return (
    <>
      <FiltersHeader
        title="Describe who you're looking for"
        isActive={directory.hasFilters}
        onClear={directory.clearFilters}
      />
      <SliderField
        label="Age Range — Min"
        min={18}
        max={60}
        unit=" yrs"
        value={min}
        onSlideEnd={(age) => setAges([Math.min(age, max - 1), max])}
      />
      <SliderField
        label="Age Range — Max"
        min={18}
        max={70}
        unit=" yrs"
        value={max}
        onSlideEnd={(age) => setAges([min, Math.max(age, min + 1)])}
      />
      <TraitPills
        groups={DIRECTORY_TRAITS}
        description={description}
        onChange={setDescription}
        isTwoPane={isTwoPane}
        bleed={SPACING.md}
      />
    </>
  );
}
