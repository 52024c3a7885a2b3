/*
 * Answers position and address questions in the browser: the position comes from the Geolocation
 * API, addresses from the geocoder at `GEOCODER_URL`. Without that URL, address lookups return
 * null.
 */
import { GEOCODER_URL } from '../core/settings';
import type { LocationFix } from './locationService';
import type { Place } from './position';

/**
 * Without the Permissions API the result is undefined, which counts as not allowed, as does a
 * permission still undecided.
 */
export async function positionAllowed() {
  const permission = await navigator.permissions?.query({ name: 'geolocation' });
  return permission?.state === 'granted';
}

/** The browser asks for the permission when it is open; null when it is refused. */
export const readPosition = () =>
  new Promise<LocationFix | null>((resolve) => {
    if (!navigator.geolocation) return resolve(null);
    // A timeout or an unavailable position also ends in null, so the promise never rejects here. A
    // position up to a minute old is accepted.
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ lat: coords.latitude, lon: coords.longitude }),
      () => resolve(null),
      { timeout: 15_000, maximumAge: 60_000 },
    );
  });

/**
 * Null without a geocoder or on an error status; a network failure rejects instead.
 */
async function ask(path: string, query: Record<string, string>) {
  if (!GEOCODER_URL) return null;
  const answer = await fetch(`${GEOCODER_URL}/${path}?${new URLSearchParams({ ...query, format: 'json' })}`);
  return answer.ok ? answer.json() : null;
}

/** Browsers know no addresses; the map's address service does. */
export async function findAddress(text: string): Promise<LocationFix | null> {
  const [first] = (await ask('search', { q: text, limit: '1' })) ?? [];
  return first ? { lat: Number(first.lat), lon: Number(first.lon) } : null;
}

export async function findPlace({ lat, lon }: LocationFix): Promise<Place | null> {
  const address = (await ask('reverse', { lat: String(lat), lon: String(lon) }))?.address;
  if (!address) return null;
  // Smaller places may have no `city`, so the town or village stands in for it.
  return {
    streetNumber: address.house_number,
    street: address.road,
    city: address.city ?? address.town ?? address.village,
    region: address.state,
    isoCountryCode: address.country_code?.toUpperCase(),
  };
}
