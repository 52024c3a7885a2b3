import type { Event, LiveCheckIn, Profile } from '../records';

/** Somebody who was at the same events. */
export interface CrossedPathEntry
  extends Pick<
    Profile,
    | 'id'
    | 'username'
    | 'display_name'
    | 'avatar_url'
    | 'vibe_score'
    | 'is_online'
    | 'last_seen'
    | 'is_verified'
    | 'identity_mode'
  > {
  /** At how many events both were. */
  crossings: number;
  venues: string[];
  lastCrossedAt: string | null;
}

export const MET_COLUMNS =
  'id, username, display_name, avatar_url, vibe_score, is_online, last_seen, is_verified, identity_mode, is_discoverable, is_beacon_active, beacon_expires_at';

export interface MetCheckin
  extends Pick<LiveCheckIn, 'user_id' | 'event_id' | 'checked_in_at' | 'identity_mode'> {
  profiles:
    | (Omit<CrossedPathEntry, 'crossings' | 'venues' | 'lastCrossedAt'> &
        Pick<Profile, 'is_discoverable' | 'is_beacon_active' | 'beacon_expires_at'>)
    | null;
}

function isShown({ identity_mode, profiles: person }: MetCheckin, now: Date) {
  if (!person?.is_discoverable) return false;
  const mode = identity_mode || person.identity_mode;
  if (mode !== 'celebrity') return mode !== 'ghost';
  return person.is_beacon_active && (!person.beacon_expires_at || new Date(person.beacon_expires_at) > now);
}

/** People met at the events, most shared events first, then the latest met. */
export function crossPaths(
  checkins: MetCheckin[],
  events: Pick<Event, 'id' | 'title' | 'venue_name' | 'city'>[],
  { blockedIds = [] as string[], limit = 50, now = new Date() } = {},
): CrossedPathEntry[] {
  const places = new Map(events.map((event) => [event.id, event.venue_name || event.title || event.city]));
  const met = new Map<string, { entry: CrossedPathEntry; eventIds: Set<string>; venues: Set<string> }>();
  for (const checkin of checkins) {
    const { user_id, event_id, checked_in_at, profiles: person } = checkin;
    if (!person || blockedIds.includes(user_id) || !isShown(checkin, now)) continue;
    const { is_discoverable, is_beacon_active, beacon_expires_at, ...shown } = person;
    const known = met.get(user_id) ?? {
      entry: { ...shown, crossings: 0, venues: [], lastCrossedAt: null },
      eventIds: new Set<string>(),
      venues: new Set<string>(),
    };
    met.set(user_id, known);
    known.eventIds.add(event_id);
    const place = places.get(event_id);
    if (place) known.venues.add(place);
    if (checked_in_at > (known.entry.lastCrossedAt ?? '')) known.entry.lastCrossedAt = checked_in_at;
  }
  return [...met.values()]
    .map(({ entry, eventIds, venues }) => ({
      ...entry,
      crossings: eventIds.size,
      venues: [...venues].slice(0, 4),
    }))
    .sort((a, b) => b.crossings - a.crossings || ((a.lastCrossedAt ?? '') < (b.lastCrossedAt ?? '') ? 1 : -1))
    .slice(0, limit);
}
