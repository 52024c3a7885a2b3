import { SPACING } from '../../theme';
import { FiltersHead } from '../finding/FiltersHead';
import { SliderField } from '../finding/SliderField';
import { TraitRows } from '../finding/TraitRows';
import { ANY_AGE, DIRECTORY_TRAITS } from './traits';
import type { Directory } from './useDirectory';

interface Props {
  directory: Directory;
  isDescribed: boolean;
  isBeside: boolean;
}

/** How old somebody is, how they look and what they like. */
export function DescribePanel({ directory, isDescribed, isBeside }: Props) {
  const { ages, setAges, description, setDescription } = directory;
  const [min, max] = ages;
  return (
    <>
      <FiltersHead
        title="Describe who you're looking for"
        isActive={isDescribed}
        onClear={() => {
          setAges(ANY_AGE);
          setDescription({});
        }}
      />
      <SliderField
        label="Age Range — Min"
        min={18}
        max={60}
        unit=" yrs"
        value={min}
        onRest={(age) => setAges([Math.min(age, max - 1), max])}
      />
      <SliderField
        label="Age Range — Max"
        min={18}
        max={70}
        unit=" yrs"
        value={max}
        onRest={(age) => setAges([min, Math.max(age, min + 1)])}
      />
      <TraitRows
        groups={DIRECTORY_TRAITS}
        description={description}
        onChange={setDescription}
        isBeside={isBeside}
        bleed={SPACING.md}
      />
    </>
  );
}
