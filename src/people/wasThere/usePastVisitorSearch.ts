/*
 * Keeps the form fields, the search state and the last results together for a search screen. A
 * search sends only the period and the venue to `whoWasThere`; name and traits are matched
 * afterwards on the returned people, so a changed filter has no effect on the results until the
 * next search. Searches and resets share one `useLatest` counter, which lets a late response be
 * dropped. Blocking somebody removes them from results already held.
 */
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

/** Maximum number of people that `who_was_there` returns; there may be more. */
const MAX_RESULTS = 200;

/** Results with the search that produced them, because the fields may have changed since. */
export interface PastVisitorResults {
  people: PastVisitor[];
  span: SearchPeriod;
  venue: string;
  /**
   * Number of filters at the time of the search; the hook's own `filters` follows the fields.
   */
  filters: number;
  isTruncated: boolean;
}

const DEFAULT_LIMITS: SelectedPeriod = { from: null, to: null };

/** Searches past visitors by place, time and appearance. */
export function usePastVisitorSearch() {
  const userId = useAuth().user?.id ?? null;
  const now = useMinute().getTime();
  const [venue, setVenue] = useState('');
  const [selectedPeriod, setSelectedPeriod] = useState<SelectedPeriod>(DEFAULT_LIMITS);
  const [name, setName] = useState('');
  const [description, setDescription] = useState<SelectedTraits>({});
  const [state, setState] = useState<'idle' | 'searching' | 'ready' | 'quotaReached' | 'error'>('idle');
  const [results, setResults] = useState<PastVisitorResults | null>(null);
  const start = useLatest();
  const nights = useRead(userId ?? '', async () => (userId ? DiscoveryManager.ownNights(userId) : []));

  // Two chosen traits and a name give 3. A name of spaces counts as 0.
  const filters = Object.values(description).filter(Boolean).length + Number(!!name.trim());

  const search = async () => {
    if (!userId) return void openSignIn();
    // Uses the time of the press, because `now` may date from an earlier render.
    const span = sortPeriod(resolvePeriod(selectedPeriod, Date.now()));
    if (findPeriodProblem(span, localDay())) return;
    // Comes after both early returns, so a refused search doesn't invalidate one that is still
    // pending.
    const isLatest = start();
    setState('searching');
    const people = await DiscoveryManager.whoWasThere(new Date(span.from), new Date(span.to), venue);
    if (!isLatest()) return;
    // An empty array passes this check and counts as a result. On null or `quotaReached` the
    // earlier results are kept.
    if (!people || people === 'quotaReached') return setState(people ?? 'error');
    setState('ready');
    // `isTruncated` looks at the unfiltered count: 200 returned people of whom 3 match still give
    // true, because further matches may not have been returned.
    setResults({
      people: people.filter(
        (person) => matchesTraits(person, description) && matchesPersonName(person, name),
      ),
      span,
      venue: venue.trim(),
      filters,
      isTruncated: people.length >= MAX_RESULTS,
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
    results,
    /**
     * The user attended no event in the period, so the search finds no strangers. False while this is
     * unknown.
     */
    hasNoVisit: !!userId && nights.state === 'ready' && !hasVisitInPeriod(nights.value, results?.span),
    search: () => void search(),
    // Also restores the unchosen period, so both ends are resolved from the clock again.
    reset() {
      // Ignore the response of a pending search.
      start();
      setVenue('');
      setSelectedPeriod(DEFAULT_LIMITS);
      clearFilters();
      setResults(null);
      setState('idle');
    },
  };
}
