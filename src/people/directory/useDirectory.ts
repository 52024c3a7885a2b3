import { useEffect, useEffectEvent, useState } from 'react';
import { useToday } from '../../core/hooks/useMinute';
import { usePause } from '../../core/hooks/usePause';
import { interestsWithin } from '../../data/events/feeds/categoryFilters';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import { isOnline } from '../../data/people/isOnline';
import { DiscoveryManager, type FoundPerson, type Looks } from '../../data/ranking/discoveryManager';
import { whenAwake } from '../../device/awake';
import { LocationService } from '../../device/place/locationService';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { type Description, fits, hasName, nameIn } from '../finding/describe';
import { usePresences } from '../finding/usePresences';
import { useBlockNews } from '../person/useBlockNews';
import { type Ages, ANY_AGE, isAnyAge, isOfAge } from './traits';

export type PeopleMode = 'all' | 'online' | 'nearby';

export type ListedPerson = Omit<FoundPerson, 'city' | 'location'> & { distance_km?: number };

const SUGGESTED = 6;
const PAGE = 100;
/** The backend names no more. */
const MOST = 1000;

/** What the backend looks for; undefined for whoever it may be. */
function looksOf({ interests, ...description }: Description, ages: Ages): Looks | undefined {
  const chosen = Object.entries(description).filter(([, wanted]) => wanted);
  const looks: Looks = {
    ...Object.fromEntries(chosen),
    ...(interests && { interests: interestsWithin(interests) }),
    ...(!isAnyAge(ages) && { ages: [...ages] }),
  };
  return Object.keys(looks).length ? looks : undefined;
}

/** Everybody who lets themselves be found: by name, by who is on, by who is around, and by looks. */
export function useDirectory(nearKm?: number, wantedName = '') {
  const userId = useAuth().user?.id ?? null;
  const { identityMode, beaconActive, applyLocationPrivacy } = useIdentity();
  const [mode, setMode] = useState<PeopleMode>(nearKm ? 'nearby' : 'all');
  const [text, setText] = useState(wantedName);
  const [radius, setRadius] = useState(nearKm ?? 25);
  const [ages, setAges] = useState<Ages>(ANY_AGE);
  const [description, setDescription] = useState<Description>({});
  const [blocked, setBlocked] = useState<readonly string[]>([]);
  /** Why nobody can be near: the own place is not known, or one has looked around in enough others today. */
  const [lack, setLack] = useState<'nowhere' | 'enough' | null>(null);
  const name = nameIn(text);
  const asked = usePause(name);
  const isNearby = mode === 'nearby';
  const looks = looksOf(description, ages);

  const readNearby = async () => {
    if (!userId) return [];
    const position = LocationService.getCached() ?? (await LocationService.requestAndGet());
    setLack(position ? null : 'nowhere');
    if (!position) return [];
    const shown = applyLocationPrivacy(position.lat, position.lon);
    if (shown) void LocationService.saveToProfile(userId, shown.lat, shown.lon);
    const found = await DiscoveryManager.findNearbyRavazu(userId, radius, { isNew: true, looks });
    if (found !== 'enough') return found;
    setLack(found);
    return [];
  };
  const list = usePages<ListedPerson & { wasOnline: boolean }>(
    `people ${userId} ${mode}`,
    async ({ size, from }) => {
      const read = await (isNearby
        ? readNearby()
        : DiscoveryManager.findRavazu(mode, asked, size, from, looks));
      const now = new Date();
      return read?.map((person) => ({ ...person, wasOnline: isOnline(person, now) }));
    },
    {
      part: `${isNearby ? `${radius} ${identityMode} ${beaconActive}` : asked} ${looks ? JSON.stringify(looks) : ''}`,
      size: PAGE,
      most: MOST,
      shows: ({ id }) => !blocked.includes(id),
    },
  );
  const suggested = useRead(`${userId}`, async () =>
    userId ? DiscoveryManager.suggestRavazu(userId, SUGGESTED) : [],
  );
  useBlockNews((id, isBlocked) => {
    setBlocked((now) => (isBlocked ? [...now, id] : now.filter((one) => one !== id)));
    if (!isBlocked) list.reload();
  });

  // Who was online in the evening is not in the morning. Looking around tells where one is: that takes a tap.
  const renew = useEffectEvent(() => !isNearby && list.reload());
  useEffect(() => whenAwake(() => renew()), []);

  const found = list.rows;
  const present = usePresences(userId, found, list.remove);
  // Those who are on come first on their page; who comes or goes while one reads, or is read later, moves nobody.
  const places = new Map(
    found.map(({ id, wasOnline }, at) => [id, 2 * Math.floor(at / PAGE) + Number(!wasOnline)]),
  );
  const people = [...present]
    .sort((one, other) => places.get(one.id)! - places.get(other.id)!)
    .filter((person) => hasName(person, name));
  // At once, while the backend looks for others.
  const thisYear = Number(useToday().slice(0, 4));
  const shown = people.filter(
    (person) => fits(person, description) && isOfAge(person.birth_year, ages, thisYear),
  );

  /** Why nobody can be near. */
  const obstacle = isNearby && (!userId ? 'guest' : lack);

  return {
    userId,
    mode,
    setMode,
    text,
    setText(next: string) {
      // A friend is found by name without any place.
      if (obstacle && nameIn(next)) setMode('all');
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
    isLoading: list.state === 'loading' || (!isNearby && asked !== name),
    obstacle,
    isRead: list.part !== undefined,
    /** Nobody else is to be found. */
    isWhole: !list.hasMore,
    more() {
      if (!isNearby && found.length < MOST) list.more();
    },
    people,
    shown,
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

export type Directory = ReturnType<typeof useDirectory>;
