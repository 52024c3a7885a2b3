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
import { type AgeRange, isInAgeRange } from './directoryTraits';

export type PeopleMode = 'all' | 'online' | 'nearby';

export type DirectoryPerson = Omit<PersonMatch, 'city' | 'location'> & { distance_km?: number };

const MAX_SUGGESTIONS = 6;
const PAGE_SIZE = 100;
/** Maximum number of people that `search_people` returns. */
const MAX_PEOPLE = 1000;

/** Returns the filter for the backend; undefined if nothing is selected. */
function personFilterOf(
  { interests, ...description }: SelectedTraits,
  ages: AgeRange | null,
): PersonFilter | undefined {
  const selectedTraits = Object.entries(description).filter(([, value]) => value);
  const filter: PersonFilter = {
    ...Object.fromEntries(selectedTraits),
    ...(interests && { interests: expandInterest(interests) }),
    ...(ages && { ages: [...ages] }),
  };
  return Object.keys(filter).length ? filter : undefined;
}

/** Searches discoverable people by name, presence, distance and traits. */
export function usePeopleDirectory(nearKm?: number, wantedName = '') {
  const userId = useAuth().user?.id ?? null;
  const { identityMode, beaconActive, applyLocationPrivacy } = useIdentity();
  const [mode, setMode] = useState<PeopleMode>(nearKm ? 'nearby' : 'all');
  const [text, setText] = useState(wantedName);
  const [radius, setRadius] = useState(nearKm ?? 25);
  /** Null = any age. */
  const [ages, setAges] = useState<AgeRange | null>(null);
  const [description, setDescription] = useState<SelectedTraits>({});
  const [blocked, setBlocked] = useState<readonly string[]>([]);
  /** Why nearby people can't be shown: no location, or the daily search limit is reached. */
  const [nearbyProblem, setNearbyProblem] = useState<'nowhere' | 'quotaReached' | null>(null);
  const name = toSearchName(text);
  const debouncedName = useDebouncedValue(name);
  const isNearby = mode === 'nearby';
  const filter = personFilterOf(description, ages);

  const readNearby = async () => {
    if (!userId) return [];
    const position = LocationService.getCached() ?? (await LocationService.requestAndGet());
    setNearbyProblem(position ? null : 'nowhere');
    if (!position) return [];
    const sharedPosition = applyLocationPrivacy(position.lat, position.lon);
    if (sharedPosition) void LocationService.saveToProfile(userId, sharedPosition.lat, sharedPosition.lon);
    const loadedPeople = await DiscoveryManager.findNearbyRavazu(userId, radius, {
      isNew: true,
      looks: filter,
    });
    if (loadedPeople !== 'quotaReached') return loadedPeople;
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
      refetchKey: `${isNearby ? `${radius} ${identityMode} ${beaconActive}` : debouncedName} ${filter ? JSON.stringify(filter) : ''}`,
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

  // Refetch on resume, because presence is outdated. Nearby search is excluded: it reveals the user's
  // location, so it needs a tap.
  const refetch = useEffectEvent(() => !isNearby && list.reload());
  useEffect(() => onResume(() => refetch()), []);

  const loadedPeople = list.rows;
  const peopleWithPresence = useLivePresence(userId, loadedPeople, list.remove);
  // Online people come first on each page. Later presence changes don't reorder the list.
  const sortKeys = new Map(
    loadedPeople.map(({ id, wasOnline }, index) => [
      id,
      2 * Math.floor(index / PAGE_SIZE) + Number(!wasOnline),
    ]),
  );
  const people = [...peopleWithPresence]
    .sort((a, b) => sortKeys.get(a.id)! - sortKeys.get(b.id)!)
    .filter((person) => matchesPersonName(person, name));
  // Filter locally at once, while the backend request is pending.
  const thisYear = Number(useToday().slice(0, 4));
  const matchingPeople = people.filter(
    (person) => matchesTraits(person, description) && isInAgeRange(person.birth_year, ages, thisYear),
  );

  /** Reason why nearby people can't be shown. */
  const obstacle = isNearby && (!userId ? 'signedOut' : nearbyProblem);

  return {
    userId,
    mode,
    setMode,
    text,
    setText(next: string) {
      // Searching by name needs no location.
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
    hasFilters: !!filter,
    clearFilters() {
      setAges(null);
      setDescription({});
    },
    state: list.state,
    /** True also while the typed name is debounced. */
    isLoading: list.state === 'loading' || (!isNearby && debouncedName !== name),
    obstacle,
    isRead: list.loadedKey !== undefined,
    /** All matching people are loaded. Signed-out users get only some. */
    isComplete: !!userId && !list.hasMore,
    more() {
      if (!isNearby && loadedPeople.length < MAX_PEOPLE) list.more();
    },
    people,
    matchingPeople,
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
