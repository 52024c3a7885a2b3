import { useEffect, useEffectEvent, useState } from 'react';
import { useDebouncedValue } from '../../core/hooks/useDebouncedValue';
import { useToday } from '../../core/hooks/useMinute';
import { expandInterest } from '../../data/events/feeds/categoryFilters';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import { isOnline } from '../../data/people/isOnline';
import { DiscoveryManager, type PersonFilter, type PersonMatch } from '../../data/ranking/discoveryManager';
import { onResume } from '../../device/onResume';
import { LocationService } from '../../device/place/locationService';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { useBlockChanges } from '../person/useBlockChanges';
import { matchesPersonName, matchesTraits, type SelectedTraits, toSearchName } from '../search/personTraits';
import { useLivePresence } from '../search/useLivePresence';
import { type AgeRange, DEFAULT_AGE_RANGE, isDefaultAgeRange, isInAgeRange } from './directoryTraits';

export type PeopleMode = 'all' | 'online' | 'nearby';

export type DirectoryPerson = Omit<PersonMatch, 'city' | 'location'> & { distance_km?: number };

const MAX_SUGGESTIONS = 6;
const PAGE_SIZE = 100;
/** The backend names no more. */
const MAX_PEOPLE = 1000;

/** What the backend looks for; undefined for whoever it may be. */
function personFilterOf(
  { interests, ...description }: SelectedTraits,
  ages: AgeRange,
): PersonFilter | undefined {
  const selectedTraits = Object.entries(description).filter(([, value]) => value);
  const filter: PersonFilter = {
    ...Object.fromEntries(selectedTraits),
    ...(interests && { interests: expandInterest(interests) }),
    ...(!isDefaultAgeRange(ages) && { ages: [...ages] }),
  };
  return Object.keys(filter).length ? filter : undefined;
}

/** Everybody who lets themselves be found: by name, by who is on, by who is around, and by looks. */
export function usePeopleDirectory(nearKm?: number, wantedName = '') {
  const userId = useAuth().user?.id ?? null;
  const { identityMode, beaconActive, applyLocationPrivacy } = useIdentity();
  const [mode, setMode] = useState<PeopleMode>(nearKm ? 'nearby' : 'all');
  const [text, setText] = useState(wantedName);
  const [radius, setRadius] = useState(nearKm ?? 25);
  const [ages, setAges] = useState<AgeRange>(DEFAULT_AGE_RANGE);
  const [description, setDescription] = useState<SelectedTraits>({});
  const [blocked, setBlocked] = useState<readonly string[]>([]);
  /** Why nobody can be near: the own place is not known, or one has looked around in enough others today. */
  const [nearbyProblem, setNearbyProblem] = useState<'nowhere' | 'enough' | null>(null);
  const name = toSearchName(text);
  const debouncedName = useDebouncedValue(name);
  const isNearby = mode === 'nearby';
  const filter = personFilterOf(description, ages);

  const readNearby = async () => {
    if (!userId) return [];
    const position = LocationService.getCached() ?? (await LocationService.requestAndGet());
    setNearbyProblem(position ? null : 'nowhere');
    if (!position) return [];
    const matchingPeople = applyLocationPrivacy(position.lat, position.lon);
    if (matchingPeople) void LocationService.saveToProfile(userId, matchingPeople.lat, matchingPeople.lon);
    const loadedPeople = await DiscoveryManager.findNearbyRavazu(userId, radius, {
      isNew: true,
      looks: filter,
    });
    if (loadedPeople !== 'enough') return loadedPeople;
    setNearbyProblem(loadedPeople);
    return [];
  };
  const list = usePages<DirectoryPerson & { wasOnline: boolean }>(
    `people ${userId} ${mode}`,
    async ({ size, from }) => {
      const read = await (isNearby
        ? readNearby()
        : DiscoveryManager.findRavazu(mode, debouncedName, size, from, filter));
      const now = new Date();
      return read?.map((person) => ({ ...person, wasOnline: isOnline(person, now) }));
    },
    {
      part: `${isNearby ? `${radius} ${identityMode} ${beaconActive}` : debouncedName} ${filter ? JSON.stringify(filter) : ''}`,
      size: PAGE_SIZE,
      maxRows: MAX_PEOPLE,
      isVisible: ({ id }) => !blocked.includes(id),
    },
  );
  const suggested = useRead(`${userId}`, async () =>
    userId ? DiscoveryManager.suggestRavazu(userId, MAX_SUGGESTIONS) : [],
  );
  useBlockChanges((id, isBlocked) => {
    setBlocked((now) => (isBlocked ? [...now, id] : now.filter((a) => a !== id)));
    if (!isBlocked) list.reload();
  });

  // Who was online in the evening is not in the morning. Looking around tells where one is: that takes a tap.
  const refetch = useEffectEvent(() => !isNearby && list.reload());
  useEffect(() => onResume(() => refetch()), []);

  const loadedPeople = list.rows;
  const peopleWithPresence = useLivePresence(userId, loadedPeople, list.remove);
  // Those who are on come first on their page; who comes or goes while one reads, or is read later, moves nobody.
  const sortKeys = new Map(
    loadedPeople.map(({ id, wasOnline }, index) => [
      id,
      2 * Math.floor(index / PAGE_SIZE) + Number(!wasOnline),
    ]),
  );
  const people = [...peopleWithPresence]
    .sort((a, b) => sortKeys.get(a.id)! - sortKeys.get(b.id)!)
    .filter((person) => matchesPersonName(person, name));
  // At once, while the backend looks for others.
  const thisYear = Number(useToday().slice(0, 4));
  const matchingPeople = people.filter(
    (person) => matchesTraits(person, description) && isInAgeRange(person.birth_year, ages, thisYear),
  );

  /** Why nobody can be near. */
  const obstacle = isNearby && (!userId ? 'guest' : nearbyProblem);

  return {
    userId,
    mode,
    setMode,
    text,
    setText(next: string) {
      // A friend is found by name without any place.
      if (obstacle && toSearchName(next)) setMode('all');
      setText(next);
    },
    name,
    radius,
    setRadius,
    ages,
    setAges,
    description,
    setDescription,
    state: list.state,
    /** Others than those shown may be on their way. */
    isLoading: list.state === 'loading' || (!isNearby && debouncedName !== name),
    obstacle,
    isRead: list.part !== undefined,
    /** Nobody else is to be found. */
    isComplete: !list.hasMore,
    more() {
      if (!isNearby && loadedPeople.length < MAX_PEOPLE) list.more();
    },
    people,
    shown: matchingPeople,
    suggested:
      mode === 'all' && !text
        ? (suggested.value ?? []).filter((person) => !blocked.includes(person.suggested_id))
        : [],
    reload() {
      list.reload();
      suggested.reload();
    },
    refresh: {
      isRunning: list.isRefreshing,
      start() {
        list.refresh();
        suggested.reload();
      },
    },
  };
}

export type PeopleDirectory = ReturnType<typeof usePeopleDirectory>;
