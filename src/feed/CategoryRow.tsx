import { startTransition, useEffect, useState } from 'react';
import { ChipRow } from '../ui/ChipRow';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../ui/categories';

const CATEGORIES = CATEGORY_KEYS.map((key) => ({
  key,
  ...CATEGORY_CONFIG[key],
  // "All" is no category: it takes the main colour.
  ...(key === 'all' && { color: undefined }),
}));

/** More than any window shows before somebody scrolls. */
const AT_FIRST = 9;
const REST_MS = 1200;

interface CategoryRowProps {
  value: string;
  onChange: (key: string) => void;
  bleed: number;
}

/** What kind of events. The many pills out of sight come after the first cards. */
export function CategoryRow({ value, onChange, bleed }: CategoryRowProps) {
  const [isWhole, setWhole] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => startTransition(() => setWhole(true)), REST_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <ChipRow
      label="Category"
      options={isWhole ? CATEGORIES : CATEGORIES.slice(0, AT_FIRST)}
      value={value}
      onChange={(key) => startTransition(() => onChange(key === value ? 'all' : key))}
      bleed={bleed}
      gutter={bleed}
    />
  );
}
