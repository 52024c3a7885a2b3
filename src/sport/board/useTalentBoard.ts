import { useState } from 'react';
import { useDebouncedValue } from '../../core/hooks/useDebouncedValue';
import { useRead } from '../../data/kit/useRead';
import { TalentEngine } from '../../data/sport/talentEngine';
import { AGE_GROUPS, type AgeGroupKey, filterByName, type TalentMetric } from './talentRanking';

const MAX_PLAYERS = 50;

/**
 * Returns the talent board for the selected filters. The backend ranks and filters; names are searched in its
 * result.
 */
export function useTalentBoard() {
  const [metric, setMetric] = useState<TalentMetric>('rating');
  const [category, setCategory] = useState('all');
  const [age, setAge] = useState<AgeGroupKey>('all');
  const [region, setRegion] = useState('');
  const [name, setName] = useState('');
  const debouncedRegion = useDebouncedValue(region.trim());
  const ageGroup = AGE_GROUPS.find(({ key }) => key === age) ?? AGE_GROUPS[0];
  const { state, value, reload } = useRead(
    'board',
    () =>
      TalentEngine.searchTopPlayers({
        metric,
        category: category === 'all' ? null : category,
        region: debouncedRegion || null,
        minAge: ageGroup.min,
        maxAge: ageGroup.max,
        limit: MAX_PLAYERS,
      }),
    [metric, category, age, debouncedRegion].join('|'),
  );
  return {
    state,
    reload,
    isRead: value !== undefined,
    rows: filterByName(value ?? [], name),
    filter: { metric, category, age, region, name },
    setMetric,
    setCategory,
    setAge,
    setRegion,
    setName,
    /** Selected filters as text, e.g. "music · U-18". */
    filterText: [category === 'all' ? 'all talent' : category, age !== 'all' && ageGroup.label]
      .filter(Boolean)
      .join(' · '),
    isFiltered: category !== 'all' || age !== 'all' || !!region.trim() || !!name.trim(),
    /** Clears all filters, but keeps the metric. */
    clear() {
      setCategory('all');
      setAge('all');
      setRegion('');
      setName('');
    },
  };
}
