import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import type { FoundSpot, Spot } from '../../core/geo';
import { hiding } from '../../core/store/hiding';
import { storage } from '../../core/store/storage';
import { keptPosition } from './here';
import { LOCATION_EXPLAINED } from './locationExplained';
import {
  findAddress,
  findPlace,
  hasSaidNo,
  isSwitchedOff,
  positionAllowed,
  readExactPosition,
  readPosition,
} from './position';
import { viewerPlace } from './viewerPlace';

export type LocationFix = Spot;

let reading: Promise<FoundSpot | null> | null = null;

const orNull = <T>(answer: Promise<T | null>) => answer.catch(() => null);

const HOME_CLOCK = 'Africa/Johannesburg';

export const LocationService = {
  /** Whether the position may be read without a question to the user. */
  isAllowed: () => positionAllowed().catch(() => false),

  /** To the system's question or the app's own. Then only what they tap for asks again. */
  hasSaidNo: async () =>
    (await hasSaidNo().catch(() => false)) ||
    ((await storage.get(LOCATION_EXPLAINED)) === 'no' && !(await LocationService.isAllowed())),

  /** Reads the position, after the permission question when it is open; null when there is none. */
  requestAndGet(): Promise<FoundSpot | null> {
    reading ??= orNull(readPosition()).then((fix) => {
      reading = null;
      if (fix) {
        keptPosition.set({ lat: fix.lat, lon: fix.lon });
        viewerPlace.isAt(fix);
      }
      return fix;
    });
    return reading;
  },

  /** Where exactly the user stands; null when that may not be read. Raises when it can't be found. */
  readExact: () => readExactPosition(),

  /** The last position read since the app started. */
  getCached: keptPosition.get,

  /** For what nobody has tapped for: the last position, else a new one unless it is switched off or refused. */
  async getUnasked(): Promise<Spot | null> {
    const known = keptPosition.get();
    if (known || (await LocationService.hasSaidNo()) || (await isSwitchedOff().catch(() => false)))
      return known;
    const isWanted =
      (await LocationService.isAllowed()) || (await (await import('./explainLocation')).explainLocation());
    return isWanted ? LocationService.requestAndGet() : null;
  },

  async getCountryCode(): Promise<string | null> {
    const fix = await LocationService.getUnasked();
    if (!fix) return null;
    // While an Android phone looks up an address, none of the app's requests leaves: at a crowded venue that takes long.
    if (Intl.DateTimeFormat().resolvedOptions().timeZone === HOME_CLOCK) return 'ZA';
    return (await orNull(findPlace(fix)))?.isoCountryCode ?? null;
  },

  /** Takes a position that the user's privacy mode allows to keep. */
  async saveToProfile(userId: string | null | undefined, lat: number, lon: number): Promise<void> {
    if (!userId || (await hiding.isOn(userId))) return;
    await callWrite('LocationService.saveToProfile', () =>
      backendClient.from('profiles').update({ lat, lon }).eq('id', userId).select('id'),
    );
  },

  geocode: async (text: string): Promise<LocationFix | null> => (text ? orNull(findAddress(text)) : null),

  /** "Maboneng, Johannesburg": as much as others may read of where somebody is; null when nobody knows. */
  async findArea({ lat, lon }: LocationFix): Promise<string | null> {
    const place = await orNull(findPlace({ lat, lon }));
    const parts = [place?.district, place?.city].filter(Boolean);
    return [...new Set(parts)].join(', ') || null;
  },

  async reverseGeocode(lat: number, lon: number): Promise<string | null> {
    const place = await orNull(findPlace({ lat, lon }));
    if (!place) return null;
    const { streetNumber, street, city, region } = place;
    return `${streetNumber ?? ''} ${street ?? ''}, ${city ?? ''}, ${region ?? ''}`;
  },
};
