import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { AppState } from 'react-native';
import { type RowChange, useRowFeed } from '../../core/backend/useRowFeed';
import { storage } from '../../core/store/storage';
import { tell, tellUnsure } from '../../core/tell';
import { PanicMode } from '../../data/people/panicMode';
import { haptics } from '../../device/haptics';
import type { SessionProfile } from '../session/ownProfile';
import { useAuth } from '../session/useAuth';
import { IDENTITY_MODES, type IdentityModeKey, isMode } from './modes';
import { hasLiveBeacon, type Position } from './privacy';
import { beaconEnd, type Stance, stanceOf, withoutBeacon } from './stance';
import { type Choice, unsentMode, useUnsentChoice } from './useUnsentChoice';

/** What this device keeps for a person. */
interface Kept {
  userId: string | null;
  mode: IdentityModeKey | null;
  /** Chosen here, and not with the backend yet. */
  unsent: Choice | null;
  /** The choice comes from an earlier run of the app. */
  isOld?: boolean;
}

/** Also read by check-ins, which record the mode in force. */
const MODE_KEY = 'yolv_identity_mode';
/** How long nearby people see somebody who went live. */
const LIVE_MS = 3_600_000;
/** One night: nobody who hides has to remember to hide again. */
const BEACON_MS = 12 * LIVE_MS;
/** A good connection confirms within this; nobody reads two messages then. */
const PATIENCE_MS = 700;

/**
 * The signed-in person's mode and beacon. They belong to the account: the stored row says how they
 * stand, on every device, and only what the person chooses is ever written. A choice that could not be
 * sent holds here, and is sent before the row counts again.
 */
export function useOwnIdentity() {
  const { user, profile, loading: entering, updateProfile, refreshProfile } = useAuth();
  const userId = user?.id ?? null;
  const arriving = entering && !userId;
  const [store, setStore] = useState<Kept | null>(null);
  const [now, setNow] = useState(Date.now);
  const person = useRef<string | null>(undefined);

  const kept = store?.userId === userId ? store : null;
  const unsent = kept?.unsent ?? null;
  const vanishing = useSyncExternalStore(PanicMode.watch, PanicMode.get, PanicMode.get);
  const panic = vanishing?.userId === userId ? vanishing?.state : undefined;
  const stance = panic
    ? withoutBeacon('ghost')
    : (unsent ?? (profile ? stanceOf(profile) : withoutBeacon(kept?.mode ?? 'public')));
  const mode = stance.identity_mode;
  // A stored beacon is put out by the backend, which tells (see onSignal): this phone's clock may be wrong.
  const isLit = unsent ? hasLiveBeacon(stance, now) : stance.is_beacon_active;
  const expires = unsent ? beaconEnd(unsent) : 0;

  useEffect(() => {
    if (arriving) return;
    let current = true;
    const look = async () => {
      const isOther = person.current !== undefined && person.current !== userId;
      person.current = userId;
      if (isOther) await storage.remove(MODE_KEY);
      const [stored, change] = await Promise.all([
        storage.get(MODE_KEY),
        userId ? storage.getJson<Choice>(unsentMode(userId)) : null,
      ]);
      if (!current) return;
      setStore({
        userId,
        mode: isMode(stored) ? stored : null,
        unsent: change && isMode(change.identity_mode) ? change : null,
        isOld: true,
      });
    };
    void look();
    return () => {
      current = false;
    };
  }, [userId, arriving]);

  const isKnown = kept !== null && (unsent !== null || profile !== null);
  useEffect(() => {
    if (isKnown) void storage.set(MODE_KEY, mode);
  }, [isKnown, mode]);

  useEffect(() => {
    if (userId) void PanicMode.resume(userId);
  }, [userId]);
  const onGone = useEffectEvent(() => {
    tell("You're invisible now 🫥", 'success');
    void refreshProfile();
  });
  useEffect(() => {
    if (panic === 'gone') onGone();
  }, [panic]);
  const isTold = panic === 'gone' && !!profile?.before_panic;
  useEffect(() => {
    if (isTold) PanicMode.settle();
  }, [isTold]);

  const inTurn = useUnsentChoice(userId, unsent, !!kept?.isOld, (choice) =>
    setStore((last) => (last?.unsent === choice ? { ...last, unsent: null } : last)),
  );

  useEffect(() => {
    if (!expires) return;
    const timer = setTimeout(() => setNow(Date.now()), Math.max(0, expires - Date.now()));
    return () => clearTimeout(timer);
  }, [expires]);

  useElsewhere(userId);

  const choose = async (next: Stance) => {
    const choice = { ...next, chosenAt: Date.now() };
    setStore({ userId, mode: next.identity_mode, unsent: userId ? choice : null });
    if (userId) void storage.setJson(unsentMode(userId), choice);
    return storage.set(MODE_KEY, next.identity_mode);
  };

  return {
    /** Others may still see somebody who is "going"; who is "gone" has a way back. */
    hidden: panic ?? (profile?.before_panic ? ('gone' as const) : null),

    async disappear() {
      if (!userId) return;
      setStore({ userId, mode: 'ghost', unsent: null });
      void storage.remove(unsentMode(userId));
      const telling = setTimeout(() => tell('Going invisible…', 'info'), PATIENCE_MS);
      const { ok } = await PanicMode.disappear(userId);
      clearTimeout(telling);
      if (!ok) tell('Going invisible…', 'info');
    },

    /** Nearby people see this person now: only then is anybody told so. */
    isLive: mode !== 'ghost' && isLit && profile?.is_discoverable === true && profile.lat !== null,

    /** False when it was not stored. */
    async goLive({ lat, lon }: Position): Promise<boolean> {
      if (mode === 'ghost' || unsent) return false;
      const beacon_expires_at = new Date(Date.now() + LIVE_MS).toISOString();
      const change = { ...withoutBeacon(mode), is_beacon_active: true, beacon_expires_at, lat, lon };
      return !!(await inTurn(() => updateProfile(change)));
    },

    async comeBack() {
      const { ok, isUnknown } = await PanicMode.restore(userId);
      if (ok) await refreshProfile();
      if (isUnknown) tellUnsure('Others may see you again already', 9000);
      else if (ok) tell("You're back, as you were before.", 'success');
      else tell("You're still hidden. Connect and try again.", 'error');
    },

    mode,
    beacon: mode === 'celebrity' && isLit,
    // On a new device only the profile tells: "Public" may be wrong for a Ghost whose profile can't be read.
    loading: kept === null || ((entering || (!!userId && !profile && !unsent && !panic)) && !kept.mode),

    async setMode(key: string) {
      if (!isMode(key) || panic === 'going') return;
      if (!(await choose(key === mode ? stance : withoutBeacon(key)))) {
        throw new Error(`${IDENTITY_MODES[key].label} holds now, but this device could not keep it.`);
      }
      haptics.medium();
    },
    setBeacon(on: boolean) {
      if (on && (mode !== 'celebrity' || panic)) return;
      const end = on ? new Date(Date.now() + BEACON_MS).toISOString() : null;
      void choose({ ...withoutBeacon(mode), is_beacon_active: on, beacon_expires_at: end });
    },
  };
}

/** The same person may choose on another device, and a beacon ends by itself: the stored row is read again then. */
function useElsewhere(userId: string | null) {
  const { profile, refreshProfile } = useAuth();
  const onEdit = ({ new: row }: RowChange) => {
    if (profile && Date.parse((row as SessionProfile).updated_at) !== Date.parse(profile.updated_at))
      void refreshProfile();
  };
  const onSignal = ({ new: change }: RowChange) => {
    const row = change as SessionProfile;
    if (
      profile &&
      (row.is_beacon_active !== profile.is_beacon_active || beaconEnd(row) !== beaconEnd(profile))
    )
      void refreshProfile();
  };
  const filter = `user_id=eq.${userId}`;
  useRowFeed(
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
