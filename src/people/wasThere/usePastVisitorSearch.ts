import { useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { useMinute } from '../../core/hooks/useMinute';
import { localDay } from '../../core/time/time';
import { useRead } from '../../data/kit/useRead';
import { DiscoveryManager, type PastVisitor } from '../../data/ranking/discoveryManager';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { useBlockChanges } from '../person/useBlockChanges';
import { matchesPersonName, matchesTraits, type SelectedTraits } from '../search/personTraits';
import {
  findPeriodProblem,
  hasVisitInPeriod,
  resolvePeriod,
  type SearchPeriod,
  type SelectedPeriod,
  sortPeriod,
} from './searchPeriod';

/** As many as one answer holds: others may have come before them. */
const MAX_RESULTS = 200;

/** What was found, with what it was looked for by: the fields may say something else since. */
export interface PastVisitorResults {
  people: PastVisitor[];
  span: SearchPeriod;
  venue: string;
  filters: number;
  isCut: boolean;
}

const DEFAULT_LIMITS: SelectedPeriod = { from: null, to: null };

/** People by where and when one saw them, and by how they looked. */
export function usePastVisitorSearch() {
  const userId = useAuth().user?.id ?? null;
  const now = useMinute().getTime();
  const [venue, setVenue] = useState('');
  const [selectedPeriod, setSelectedPeriod] = useState<SelectedPeriod>(DEFAULT_LIMITS);
  const [name, setName] = useState('');
  const [description, setDescription] = useState<SelectedTraits>({});
  const [state, setState] = useState<'idle' | 'searching' | 'ready' | 'enough' | 'error'>('idle');
  const [results, setResults] = useState<PastVisitorResults | null>(null);
  const start = useLatest();
  const nights = useRead(userId ?? '', async () => (userId ? DiscoveryManager.ownNights(userId) : []));

  const filters = Object.values(description).filter(Boolean).length + Number(!!name.trim());

  const search = async () => {
    if (!userId) return void openSignIn();
    const span = sortPeriod(resolvePeriod(selectedPeriod, Date.now()));
    if (findPeriodProblem(span, localDay())) return;
    const isLatest = start();
    setState('searching');
    const people = await DiscoveryManager.whoWasThere(new Date(span.from), new Date(span.to), venue);
    if (!isLatest()) return;
    if (!people || people === 'enough') return setState(people ?? 'error');
    setState('ready');
    setResults({
      people: people.filter(
        (person) => matchesTraits(person, description) && matchesPersonName(person, name),
      ),
      span,
      venue: venue.trim(),
      filters,
      isCut: people.length >= MAX_RESULTS,
    });
  };

  const clearFilters = () => {
    setDescription({});
    setName('');
  };

  useBlockChanges((id, isBlocked) => {
    if (isBlocked)
      setResults(
        (current) => current && { ...current, people: current.people.filter((person) => person.id !== id) },
      );
  });

  return {
    venue,
    setVenue,
    period: resolvePeriod(selectedPeriod, now),
    setEnd: (end: keyof SelectedPeriod, moment: number) =>
      setSelectedPeriod({ ...selectedPeriod, [end]: moment }),
    name,
    setName,
    description,
    setDescription,
    filters,
    clearFilters,
    state,
    found: results,
    /** Strangers are found only at events where the user was too. False until that is known. */
    hasNoVisit: !!userId && nights.state === 'ready' && !hasVisitInPeriod(nights.value, results?.span),
    search: () => void search(),
    reset() {
      // An answer on its way is for what was asked before.
      start();
      setVenue('');
      setSelectedPeriod(DEFAULT_LIMITS);
      clearFilters();
      setResults(null);
      setState('idle');
    },
  };
}
