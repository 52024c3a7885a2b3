import { useState } from 'react';
import { usePause } from '../../core/hooks/usePause';
import { useRead } from '../../data/kit/useRead';
import { TalentEngine } from '../../data/sport/talentEngine';
import { AGES, type AgeKey, type Metric, named } from './ranked';

const MOST = 50;

/** The board as it is chosen: the backend ranks and filters, a name is looked for among what it answered. */
export function useTalentBoard() {
  const [metric, setMetric] = useState<Metric>('rating');
  const [category, setCategory] = useState('all');
  const [age, setAge] = useState<AgeKey>('all');
  const [region, setRegion] = useState('');
  const [name, setName] = useState('');
  const place = usePause(region.trim());
  const bracket = AGES.find(({ key }) => key === age) ?? AGES[0];
  const { state, value, reload } = useRead(
    'board',
    () =>
      TalentEngine.searchTopPlayers({
        metric,
        category: category === 'all' ? null : category,
        region: place || null,
        minAge: bracket.min,
        maxAge: bracket.max,
        limit: MOST,
      }),
    [metric, category, age, place].join('|'),
  );
  return {
    state,
    reload,
    isRead: value !== undefined,
    rows: named(value ?? [], name),
    chosen: { metric, category, age, region, name },
    setMetric,
    setCategory,
    setAge,
    setRegion,
    setName,
    /** "music · U-18" */
    filterText: [category === 'all' ? 'all talent' : category, age !== 'all' && bracket.label]
      .filter(Boolean)
      .join(' · '),
    isFiltered: category !== 'all' || age !== 'all' || !!region.trim() || !!name.trim(),
    /** What it is ranked by is no filter. */
    clear() {
      setCategory('all');
      setAge('all');
      setRegion('');
      setName('');
    },
  };
}
