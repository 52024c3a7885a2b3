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

const SUGGESTED = 6;
const NOBODY: ListedPerson[] = [];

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

  const readNearby = async () => {
    if (!userId) return 'guest';
    const position = LocationService.getCached() ?? (await LocationService.requestAndGet());
    if (!position) return 'nowhere';
    const shown = applyLocationPrivacy(position.lat, position.lon);
    if (shown) void LocationService.saveToProfile(userId, shown.lat, shown.lon);
    return DiscoveryManager.findNearbyRavazu(userId, radius, true);
  };
  const read = useRead<readonly ListedPerson[] | 'guest' | 'nowhere'>(
    `${userId} ${mode}`,
    () => (mode === 'nearby' ? readNearby() : DiscoveryManager.findRavazu(mode, asked)),
    mode === 'nearby' ? `${radius} ${identityMode} ${beaconActive}` : asked,
  );
  const suggested = useRead(`${userId}`, async () =>
    userId ? DiscoveryManager.suggestRavazu(userId, SUGGESTED) : [],
  );
  useBlockNews((id, isBlocked) => {
    setBlocked((now) => (isBlocked ? [...now, id] : now.filter((one) => one !== id)));
    if (!isBlocked) read.reload();
  });

  const found = Array.isArray(read.value) ? (read.value as ListedPerson[]) : NOBODY;
  const present = usePresences(userId, found);
  // Those who are on come first; who comes or goes while one reads moves nobody.
  const wasOnline = new Set(found.filter((person) => isOnline(person)).map(({ id }) => id));
  const people = [
    ...present.filter(({ id }) => wasOnline.has(id)),
    ...present.filter(({ id }) => !wasOnline.has(id)),
  ].filter((person) => !blocked.includes(person.id) && hasName(person, name));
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
