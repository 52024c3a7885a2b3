import { startTransition } from 'react';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../eventkit/categories';
import { ChipRow } from '../ui/ChipRow';
import { useColumn } from '../ui/Column';
import { useAtRest } from '../ui/useAtRest';

const CATEGORIES = CATEGORY_KEYS.map((key) => ({
  key,
  ...CATEGORY_CONFIG[key],
  // "All" is no category: it takes the main colour.
  ...(key === 'all' && { color: undefined }),
}));

/** No pill is much narrower. */
const NARROW = 80;

interface CategoryRowProps {
  value: string;
  onChange: (key: string) => void;
  bleed: number;
}

/** What kind of events. The many pills out of sight come after the first cards. */
export function CategoryRow({ value, onChange, bleed }: CategoryRowProps) {
  const isWhole = useAtRest();
  const inView = Math.ceil(useColumn() / NARROW);
  return (
    <ChipRow
      label="Category"
      options={isWhole ? CATEGORIES : CATEGORIES.slice(0, inView)}
      value={value}
      onChange={(key) => startTransition(() => onChange(key === value ? 'all' : key))}
      bleed={bleed}
      gutter={bleed}
    />
  );
}
