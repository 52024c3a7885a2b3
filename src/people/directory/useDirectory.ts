import { useState } from 'react';
import { usePause } from '../../core/hooks/usePause';
import { useRead } from '../../data/kit/useRead';
import { isOnline } from '../../data/people/isOnline';
import { DiscoveryManager, type FoundPerson } from '../../data/ranking/discoveryManager';
import { LocationService } from '../../device/locationService';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { type Description, fits, hasName, nameIn } from '../finding/describe';
import { usePresences } from '../finding/usePresences';
import { useBlockNews } from '../person/useBlockNews';
import { type Ages, ANY_AGE, isOfAge } from './traits';

export type PeopleMode = 'all' | 'online' | 'nearby';

export type ListedPerson = Omit<FoundPerson, 'city' | 'location'> & { distance_km?: number };

interface Listed {
  people: readonly ListedPerson[];
  /** Nobody else is to be found. */
  isWhole: boolean;
}

const SUGGESTED = 6;
const PAGE = 100;
/** The backend names no more. */
const MOST = 1000;
const NOBODY: ListedPerson[] = [];

const listed = (people: readonly ListedPerson[] | undefined, limit: number): Listed | undefined =>
  people && { people, isWhole: people.length < limit };

/** Everybody who lets themselves be found: by name, by who is on, by who is around, and by looks. */
export function useDirectory(nearKm?: number) {
  const userId = useAuth().user?.id ?? null;
  const { identityMode, beaconActive, applyLocationPrivacy } = useIdentity();
  const [mode, setMode] = useState<PeopleMode>(nearKm ? 'nearby' : 'all');
  const [text, setText] = useState('');
  const [radius, setRadius] = useState(nearKm ?? 25);
  const [ages, setAges] = useState<Ages>(ANY_AGE);
  const [description, setDescription] = useState<Description>({});
  const [blocked, setBlocked] = useState<readonly string[]>([]);
  /** The list that was pulled down for a newer one. */
  const [pulled, setPulled] = useState<unknown>(null);
  const name = nameIn(text);
  const asked = usePause(name);
  const list = `${userId} ${mode} ${asked}`;
  /** How far one has scrolled through which list. */
  const [reach, setReach] = useState({ list, limit: PAGE });
  const limit = reach.list === list ? reach.limit : PAGE;

  const readNearby = async () => {
    if (!userId) return 'guest';
    const position = LocationService.getCached() ?? (await LocationService.requestAndGet());
    if (!position) return 'nowhere';
    const shown = applyLocationPrivacy(position.lat, position.lon);
    if (shown) void LocationService.saveToProfile(userId, shown.lat, shown.lon);
    return listed(await DiscoveryManager.findNearbyRavazu(userId, radius, true), PAGE);
  };
  const read = useRead<Listed | 'guest' | 'nowhere'>(
    `${userId} ${mode}`,
    async () =>
      mode === 'nearby' ? readNearby() : listed(await DiscoveryManager.findRavazu(mode, asked, limit), limit),
    mode === 'nearby' ? `${radius} ${identityMode} ${beaconActive}` : `${limit} ${asked}`,
  );
  const suggested = useRead(`${userId}`, async () =>
    userId ? DiscoveryManager.suggestRavazu(userId, SUGGESTED) : [],
  );
  useBlockNews((id, isBlocked) => {
    setBlocked((now) => (isBlocked ? [...now, id] : now.filter((one) => one !== id)));
    if (!isBlocked) read.reload();
  });

  const { people: found, isWhole } =
    typeof read.value === 'object' ? read.value : { people: NOBODY, isWhole: true };
  const present = usePresences(userId, found);
  // Those who are on come first on their page; who comes or goes while one reads, or is read later, moves nobody.
  const places = new Map(
    found.map((person, at) => [person.id, 2 * Math.floor(at / PAGE) + Number(!isOnline(person))]),
  );
  const people = [...present]
    .sort((one, other) => places.get(one.id)! - places.get(other.id)!)
    .filter((person) => !blocked.includes(person.id) && hasName(person, name));
  const shown = people.filter((person) => fits(person, description) && isOfAge(person.birth_year, ages));

  const reload = () => {
    read.reload();
    suggested.reload();
  };

  return {
    userId,
    mode,
    setMode,
    text,
    setText,
    name,
    radius,
    setRadius,
    ages,
    setAges,
    description,
    setDescription,
    state: read.state,
    /** Others than those shown may be on their way. */
    isLoading: read.state === 'loading' || (mode !== 'nearby' && asked !== name),
    /** Why nobody can be near. */
    obstacle: typeof read.value === 'string' ? read.value : null,
    isRead: read.value !== undefined,
    isWhole,
    /** Reads on, if there is more. */
    more() {
      if (read.state === 'ready' && !isWhole && mode !== 'nearby' && limit < MOST)
        setReach({ list, limit: Math.min(2 * limit, MOST) });
    },
    people,
    shown,
    suggested:
      mode === 'all' && !text
        ? (suggested.value ?? []).filter((person) => !blocked.includes(person.suggested_id))
        : [],
    reload,
    refresh: {
      isRunning: read.state === 'loading' && !!pulled && pulled === read.value,
      start() {
        setPulled(read.value);
        reload();
      },
    },
  };
}

export type Directory = ReturnType<typeof useDirectory>;
