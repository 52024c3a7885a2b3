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
  /** Returns whether the position can be read without a prompt. */
  isAllowed: () => isPositionAllowed().catch(() => false),

  /**
   * Returns whether the user refused the system's location prompt or the app's own prompt. After a refusal,
   * only an explicit tap may prompt again.
   */
  hasRefused: async () =>
    (await hasDeniedLocation().catch(() => false)) ||
    ((await storage.get(LOCATION_CONSENT_KEY)) === 'no' && !(await LocationService.isAllowed())),

  /**
   * Reads the position, requesting the permission if it is undecided. Returns null if the position is
   * unavailable.
   */
  requestAndGet(): Promise<DeviceLocation | null> {
    pendingPosition ??= nullOnError(readPosition()).then((fix) => {
      pendingPosition = null;
      if (fix) {
        lastPosition.set({ lat: fix.lat, lon: fix.lon });
        viewerLocation.setDevicePosition(fix);
      }
      return fix;
    });
    return pendingPosition;
  },

  /** Reads the exact position. Returns null if the permission is missing; throws if no position is found. */
  readExact: () => readExactPosition(),

  /** The last position read since the app started. */
  getCached: lastPosition.get,

  /**
   * Returns the last position, or else reads a new one, for features that the user didn't start. Returns null
   * without a prompt if location is off or was refused.
   */
  async getUnasked(): Promise<LatLon | null> {
    const lastKnown = lastPosition.get();
    if (
      lastKnown ||
      (await LocationService.hasRefused()) ||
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
    // Android: looking up an address blocks all other requests of the app, which takes long in a crowded
    // network. Use the time zone instead.
    if (Intl.DateTimeFormat().resolvedOptions().timeZone === HOME_TIME_ZONE) return 'ZA';
    return (await nullOnError(lookUpAddress(fix)))?.isoCountryCode ?? null;
  },

  /**
   * Saves the position to the user's profile, unless a switch to ghost mode hasn't reached the backend yet.
   */
  async saveToProfile(userId: string | null | undefined, lat: number, lon: number): Promise<void> {
    if (!userId || (await pendingPrivacyChange.isDisappearing(userId))) return;
    await callWrite(
      'LocationService.saveToProfile',
      () => backendClient.from('profiles').update({ lat, lon }).eq('id', userId).select('id'),
      { attempts: 1 },
    );
  },

  geocode: async (text: string): Promise<LocationFix | null> =>
    text ? nullOnError(lookUpCoordinates(text)) : null,

  /**
   * Returns a district and city ("Maboneng, Johannesburg"), which is precise enough for other users to see.
   * Null if unknown.
   */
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
