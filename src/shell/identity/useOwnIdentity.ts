import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { type RowChange, useRowChanges } from '../../core/backend/useRowChanges';
import { storage } from '../../core/store/storage';
import { showToast, showUnconfirmedToast } from '../../core/toast';
import { PanicMode } from '../../data/people/panicMode';
import { haptics } from '../../device/haptics';
import type { SessionProfile } from '../session/ownProfile';
import { useAuth } from '../session/useAuth';
import {
  beaconExpiresAt,
  type IdentitySettings,
  identitySettingsOf,
  settingsWithoutBeacon,
} from './identitySettings';
import { IDENTITY_MODES, type IdentityModeKey, isIdentityMode } from './modes';
import { hasActiveBeacon, type Position } from './privacy';
import { type IdentityChange, unsentIdentityKey, useUnsentIdentityChange } from './useUnsentIdentityChange';

/** The privacy mode that is stored on this device for one user. */
interface StoredIdentity {
  userId: string | null;
  mode: IdentityModeKey | null;
  /** Chosen on this device, but not stored in the backend yet. */
  unsent: IdentityChange | null;
  /** True if the choice was made in an earlier app session. */
  isOld?: boolean;
}

/** Storage key of the last known mode, which applies until the profile has loaded. */
const MODE_KEY = 'yolv_identity_mode';
const LIVE_MS = 3_600_000;
/** One night, so that users don't have to remember to hide again. */
const BEACON_MS = 12 * LIVE_MS;
/** Delay of the toast "Going invisible…", which isn't needed if the backend confirms sooner. */
const TOAST_DELAY_MS = 700;

/**
 * Manages the signed-in user's privacy mode and beacon:
 * - The profile row is the source of truth on all devices.
 * - Only the user's own choices are written.
 * - An unsent choice applies on this device, and is sent before the row counts again.
 */
export function useOwnIdentity() {
  const { user, profile, loading: isAuthLoading, updateProfile, refreshProfile } = useAuth();
  const userId = user?.id ?? null;
  const isSessionLoading = isAuthLoading && !userId;
  const [store, setStore] = useState<StoredIdentity | null>(null);
  const [now, setNow] = useState(Date.now);
  const person = useRef<string | null>(undefined);

  const storedIdentity = store?.userId === userId ? store : null;
  const unsent = storedIdentity?.unsent ?? null;
  const vanishing = useSyncExternalStore(PanicMode.watch, PanicMode.get, PanicMode.get);
  const panic = vanishing?.userId === userId ? vanishing?.state : undefined;
  const settings = panic
    ? settingsWithoutBeacon('ghost')
    : (unsent ??
      (profile ? identitySettingsOf(profile) : settingsWithoutBeacon(storedIdentity?.mode ?? 'public')));
  const mode = settings.identity_mode;
  // The backend ends stored beacons and notifies this device (see `onSignal`), because the phone's clock may
  // be wrong.
  const isBeaconOn = unsent ? hasActiveBeacon(settings, now) : settings.is_beacon_active;
  const expires = unsent ? beaconExpiresAt(unsent) : 0;

  useEffect(() => {
    if (isSessionLoading) return;
    let current = true;
    const readStored = async () => {
      const isOtherAccount = person.current !== undefined && person.current !== userId;
      person.current = userId;
      if (isOtherAccount) await storage.remove(MODE_KEY);
      const [storedMode, change] = await Promise.all([
        storage.get(MODE_KEY),
        userId ? storage.getJson<IdentityChange>(unsentIdentityKey(userId)) : null,
      ]);
      if (!current) return;
      setStore({
        userId,
        mode: isIdentityMode(storedMode) ? storedMode : null,
        unsent: change && isIdentityMode(change.identity_mode) ? change : null,
        isOld: true,
      });
    };
    void readStored();
    return () => {
      current = false;
    };
  }, [userId, isSessionLoading]);

  const isKnown = storedIdentity !== null && (unsent !== null || profile !== null);
  useEffect(() => {
    if (isKnown) void storage.set(MODE_KEY, mode);
  }, [isKnown, mode]);

  useEffect(() => {
    if (userId) void PanicMode.resume(userId);
  }, [userId]);
  const onGone = useEffectEvent(() => {
    showToast("You're invisible now 🫥", 'success');
    void refreshProfile();
  });
  useEffect(() => {
    if (panic === 'gone') onGone();
  }, [panic]);
  const disappearedAt = (profile?.before_panic as { at?: string } | null | undefined)?.at;
  const [previouslyAt, setPreviouslyAt] = useState<string>();
  // After a second "Disappear now" the profile still has the time and the switches of the first one.
  const isConfirmed = panic === 'gone' && !!disappearedAt && disappearedAt !== previouslyAt;
  useEffect(() => {
    if (isConfirmed) PanicMode.settle();
  }, [isConfirmed]);

  const enqueue = useUnsentIdentityChange(userId, unsent, !!storedIdentity?.isOld, (choice) =>
    setStore((last) => (last?.unsent === choice ? { ...last, unsent: null } : last)),
  );

  useEffect(() => {
    if (!expires) return;
    const timer = setTimeout(() => setNow(Date.now()), Math.max(0, expires - Date.now()));
    return () => clearTimeout(timer);
  }, [expires]);

  useProfileSync(userId);

  const choose = async (next: IdentitySettings) => {
    const choice = { ...next, chosenAt: Date.now() };
    setStore({ userId, mode: next.identity_mode, unsent: userId ? choice : null });
    if (userId) void storage.setJson(unsentIdentityKey(userId), choice);
    return storage.set(MODE_KEY, next.identity_mode);
  };

  return {
    /** While "going", others may still see the user; "gone" can be undone. */
    hidden: panic ?? (profile?.before_panic ? ('gone' as const) : null),

    async disappear() {
      if (!userId) return;
      setPreviouslyAt(disappearedAt);
      setStore({ userId, mode: 'ghost', unsent: null });
      void storage.remove(unsentIdentityKey(userId));
      const toastTimer = setTimeout(() => showToast('Going invisible…', 'info'), TOAST_DELAY_MS);
      const { ok } = await PanicMode.disappear(userId);
      clearTimeout(toastTimer);
      if (!ok) showToast('Going invisible…', 'info');
    },

    /** True only if nearby people really see the user now. */
    isLive: mode !== 'ghost' && isBeaconOn && profile?.is_discoverable === true && profile.lat !== null,

    /** Shows the user at this position for an hour. Returns false if it wasn't stored. */
    async goLive({ lat, lon }: Position): Promise<boolean> {
      if (mode === 'ghost' || unsent) return false;
      const beacon_expires_at = new Date(Date.now() + LIVE_MS).toISOString();
      const change = { ...settingsWithoutBeacon(mode), is_beacon_active: true, beacon_expires_at, lat, lon };
      return !!(await enqueue(() => updateProfile(change)));
    },

    async comeBack() {
      const { ok, isUnknown } = await PanicMode.restore(userId);
      if (ok) await refreshProfile();
      if (isUnknown) showUnconfirmedToast('Others may see you again already', 9000);
      else if (ok) showToast("You're back, as you were before.", 'success');
      else showToast("You're still hidden. Connect and try again.", 'error');
    },

    mode,
    beacon: mode === 'celebrity' && isBeaconOn,
    // A new device has no stored mode. "Public" could be wrong for a user in Ghost mode whose profile can't
    // be read.
    loading:
      storedIdentity === null ||
      ((isAuthLoading || (!!userId && !profile && !unsent && !panic)) && !storedIdentity.mode),

    async setMode(key: string) {
      if (!isIdentityMode(key) || panic === 'going') return;
      if (!(await choose(key === mode ? settings : settingsWithoutBeacon(key)))) {
        throw new Error(`${IDENTITY_MODES[key].label} is on now, but could not be saved on this device.`);
      }
      haptics.medium();
    },
    setBeacon(on: boolean) {
      if (on && (mode !== 'celebrity' || panic)) return;
      const end = on ? new Date(Date.now() + BEACON_MS).toISOString() : null;
      void choose({ ...settingsWithoutBeacon(mode), is_beacon_active: on, beacon_expires_at: end });
    },
  };
}

/** Reads the profile again when another device changes it or the beacon ends. */
function useProfileSync(userId: string | null) {
  const { profile, refreshProfile } = useAuth();
  const onEdit = ({ new: row }: RowChange) => {
    if (profile && Date.parse((row as SessionProfile).updated_at) !== Date.parse(profile.updated_at))
      void refreshProfile();
  };
  const onSignal = ({ new: change }: RowChange) => {
    const row = change as SessionProfile;
    if (
      profile &&
      (row.is_beacon_active !== profile.is_beacon_active || beaconExpiresAt(row) !== beaconExpiresAt(profile))
    )
      void refreshProfile();
  };
  const filter = `user_id=eq.${userId}`;
  useRowChanges(
    userId && `identity:${userId}`,
    [
      { table: 'profile_edits', filter, onRow: onEdit },
      { table: 'profile_signals', filter, onRow: onSignal },
    ],
    { reload: refreshProfile, resubscribe: true },
  );
  const onReturn = useEffectEvent((state: string) => {
    if (state === 'active') void refreshProfile();
  });
  useEffect(() => {
    const listener = AppState.addEventListener('change', (state) => onReturn(state));
    return () => listener.remove();
  }, []);
}
