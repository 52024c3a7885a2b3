import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import type { DeviceLocation, LatLon } from '../../core/geo';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { storage } from '../../core/store/storage';
import { lastPosition } from './lastPosition';
import { LOCATION_CONSENT_KEY } from './locationConsentKey';
import {
  hasDeniedLocation,
  isLocationSwitchedOff,
  isPositionAllowed,
  lookUpAddress,
  lookUpCoordinates,
  readExactPosition,
  readPosition,
} from './position';
import { viewerLocation } from './viewerLocation';

export type LocationFix = LatLon;

let pendingPosition: Promise<DeviceLocation | null> | null = null;

const nullOnError = <T>(promise: Promise<T | null>) => promise.catch(() => null);

const HOME_TIME_ZONE = 'Africa/Johannesburg';

export const LocationService = {
  /** Whether the position may be read without a question to the user. */
  isAllowed: () => isPositionAllowed().catch(() => false),

  /** To the system's question or the app's own. Then only what they tap for asks again. */
  hasSaidNo: async () =>
    (await hasDeniedLocation().catch(() => false)) ||
    ((await storage.get(LOCATION_CONSENT_KEY)) === 'no' && !(await LocationService.isAllowed())),

  /** Reads the position, after the permission question when it is open; null when there is none. */
  requestAndGet(): Promise<DeviceLocation | null> {
    pendingPosition ??= nullOnError(readPosition()).then((fix) => {
      pendingPosition = null;
      if (fix) {
        lastPosition.set({ lat: fix.lat, lon: fix.lon });
        viewerLocation.isAt(fix);
      }
      return fix;
    });
    return pendingPosition;
  },

  /** Where exactly the user stands; null when that may not be read. Raises when it can't be found. */
  readExact: () => readExactPosition(),

  /** The last position read since the app started. */
  getCached: lastPosition.get,

  /** For what nobody has tapped for: the last position, else a new one unless it is switched off or refused. */
  async getUnasked(): Promise<LatLon | null> {
    const lastKnown = lastPosition.get();
    if (
      lastKnown ||
      (await LocationService.hasSaidNo()) ||
      (await isLocationSwitchedOff().catch(() => false))
    )
      return lastKnown;
    const isWanted =
      (await LocationService.isAllowed()) || (await (await import('./explainLocation')).confirmLocationUse());
    return isWanted ? LocationService.requestAndGet() : null;
  },

  async getCountryCode(): Promise<string | null> {
    const fix = await LocationService.getUnasked();
    if (!fix) return null;
    // While an Android phone looks up an address, none of the app's requests leaves: at a crowded venue that takes long.
    if (Intl.DateTimeFormat().resolvedOptions().timeZone === HOME_TIME_ZONE) return 'ZA';
    return (await nullOnError(lookUpAddress(fix)))?.isoCountryCode ?? null;
  },

  /** Takes a position that the user's privacy mode allows to keep. */
  async saveToProfile(userId: string | null | undefined, lat: number, lon: number): Promise<void> {
    if (!userId || (await pendingPrivacyChange.isOn(userId))) return;
    await callWrite('LocationService.saveToProfile', () =>
      backendClient.from('profiles').update({ lat, lon }).eq('id', userId).select('id'),
    );
  },

  geocode: async (text: string): Promise<LocationFix | null> =>
    text ? nullOnError(lookUpCoordinates(text)) : null,

  /** "Maboneng, Johannesburg": as much as others may read of where somebody is; null when nobody knows. */
  async findArea({ lat, lon }: LocationFix): Promise<string | null> {
    const address = await nullOnError(lookUpAddress({ lat, lon }));
    const parts = [address?.district, address?.city].filter(Boolean);
    return [...new Set(parts)].join(', ') || null;
  },

  async reverseGeocode(lat: number, lon: number): Promise<string | null> {
    const address = await nullOnError(lookUpAddress({ lat, lon }));
    if (!address) return null;
    const { streetNumber, street, city, region } = address;
    return `${streetNumber ?? ''} ${street ?? ''}, ${city ?? ''}, ${region ?? ''}`;
  },
};
