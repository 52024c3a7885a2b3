import { useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { useMinute } from '../../core/hooks/useMinute';
import { localDay } from '../../core/time/time';
import { useRead } from '../../data/kit/useRead';
import { DiscoveryManager, type PersonThere } from '../../data/ranking/discoveryManager';
import { openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { type Description, fits, hasName } from '../finding/describe';
import { useBlockNews } from '../person/useBlockNews';
import { type Ends, endsAt, faultOf, type Span, spanOf, wasOut } from './window';

/** As many as one answer holds: others may have come before them. */
const MOST = 200;

/** What was found, with what it was looked for by: the fields may say something else since. */
export interface Found {
  people: PersonThere[];
  span: Span;
  venue: string;
  filters: number;
  isCut: boolean;
}

const NOW: Ends = { from: null, to: null };

/** People by where and when one saw them, and by how they looked. */
export function useWhoWasThere() {
  const userId = useAuth().user?.id ?? null;
  const now = useMinute().getTime();
  const [venue, setVenue] = useState('');
  const [ends, setEnds] = useState<Ends>(NOW);
  const [name, setName] = useState('');
  const [description, setDescription] = useState<Description>({});
  const [state, setState] = useState<'idle' | 'searching' | 'ready' | 'enough' | 'error'>('idle');
  const [found, setFound] = useState<Found | null>(null);
  const start = useLatest();
  const nights = useRead(userId ?? '', async () => (userId ? DiscoveryManager.ownNights(userId) : []));

  const filters = Object.values(description).filter(Boolean).length + Number(!!name.trim());

  const search = async () => {
    if (!userId) return void openSignIn();
    const span = spanOf(endsAt(ends, Date.now()));
    if (faultOf(span, localDay())) return;
    const isLatest = start();
    setState('searching');
    const people = await DiscoveryManager.whoWasThere(new Date(span.from), new Date(span.to), venue);
    if (!isLatest()) return;
    if (!people || people === 'enough') return setState(people ?? 'error');
    setState('ready');
    setFound({
      people: people.filter((person) => fits(person, description) && hasName(person, name)),
      span,
      venue: venue.trim(),
      filters,
      isCut: people.length >= MOST,
    });
  };

  const clearFilters = () => {
    setDescription({});
    setName('');
  };

  useBlockNews((id, isBlocked) => {
    if (isBlocked)
      setFound((held) => held && { ...held, people: held.people.filter((person) => person.id !== id) });
  });

  return {
    venue,
    setVenue,
    ends: endsAt(ends, now),
    setEnd: (end: keyof Ends, moment: number) => setEnds({ ...ends, [end]: moment }),
    name,
    setName,
    description,
    setDescription,
    filters,
    clearFilters,
    state,
    found,
    /** Strangers are found only at events where the user was too. False until that is known. */
    hasNoNight: !!userId && nights.state === 'ready' && !wasOut(nights.value, found?.span),
    search: () => void search(),
    reset() {
      // An answer on its way is for what was asked before.
      start();
      setVenue('');
      setEnds(NOW);
      clearFilters();
      setFound(null);
      setState('idle');
    },
  };
}
