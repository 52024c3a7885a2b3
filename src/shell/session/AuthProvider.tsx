import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { callerToken } from '../../core/backend/backendClient';
import { signInChanges } from '../../core/backend/ownSession';
import { useLatest } from '../../core/hooks/useLatest';
import { tell } from '../../core/tell';
import { helpOf, KeptHelp } from '../../data/people/emergencyContacts';
import { PresenceManager } from '../../data/people/presenceManager';
import { profileChanges } from '../../data/people/profileChanges';
import { learnViewer, resetViewerAge } from '../../data/people/viewerAge';
import { watchConnection } from '../../device/network/networkState';
import { knownDevice } from './knownDevice';
import { takeMailLink, unfinishedReset } from './mailLink';
import { readOwnProfile, type SessionProfile } from './ownProfile';
import { endSession, forgetUser } from './signOut';
import { forgetLeaving, sessionAtStart, storedSession, takeCutShort } from './storedSession';
import { AuthContext, type AuthState } from './useAuth';

const REVALIDATE_MS = 600_000;
const REREAD_MS = 15_000;
const tellEnded = () => tell('You were signed out. Sign in again to go on.', 'warning');

const userManager = () => import('../../data/people/userManager').then(({ UserManager }) => UserManager);

/** Knows who uses the app. What is not known when it is first drawn arrives a moment later. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [first] = useState(sessionAtStart);
  const [session, setSession] = useState<Session | null>(first ?? null);
  const [profile, setProfile] = useState<SessionProfile | null>(null);
  const [loading, setLoading] = useState(first !== null);
  const [recoveryMode, setRecoveryMode] = useState(false);
  // Before anything below reads the address.
  const [mailLink] = useState(takeMailLink);
  const startRead = useLatest();
  const here = useRef<string | null>(null);
  /** Whose sign-in the app began with: it may have ended while the app was closed. */
  const begunBy = useRef(first?.user.id ?? null);
  /** Who is signing out here. */
  const leaving = useRef<string | null>(null);
  const userId = session?.user.id ?? null;

  const readProfile = async (id: string, anew?: boolean) => {
    const isLatest = startRead();
    const row = await readOwnProfile(id, anew);
    if (here.current !== id || leaving.current === id) return;
    if (row === null)
      userManager().then(
        (users) => users.ensureProfile(id),
        () => {},
      );
    if (row && isLatest()) {
      learnViewer(row);
      setProfile(row);
    }
    setLoading(false);
  };

  const setRecovery = (isOpen: boolean) => {
    unfinishedReset.note(isOpen ? here.current : null, mailLink?.token_hash);
    setRecoveryMode(isOpen);
  };

  const enter = (next: Session | null) => {
    const id = next?.user.id ?? null;
    const isHere = id !== null && id === here.current;
    const before = here.current ?? begunBy.current;
    begunBy.current = null;
    here.current = id;
    setSession(next);
    if (isHere) return;
    // By a new password on another device, say: they would look for their tickets as a guest.
    if (before && !id && leaving.current !== before) tellEnded();
    if (before && before !== id) {
      forgetUser(before);
      setRecoveryMode(false);
    }
    startRead();
    setProfile(null);
    if (!id) {
      setRecovery(false);
      return setLoading(false);
    }
    // Another tab may have been closed while it signed them out.
    void forgetLeaving();
    void readProfile(id);
    knownDevice.remember();
    void PresenceManager.goOnline(id);
  };

  const onEvent = useEffectEvent((event: AuthChangeEvent, next: Session | null) => {
    enter(next);
    // Every open tab hears of it: the one with the mail's link asks.
    if (event === 'PASSWORD_RECOVERY' && mailLink?.type === 'recovery') setRecovery(true);
  });
  const onStored = useEffectEvent((stored: Session | null) => {
    enter(stored);
    setRecoveryMode(unfinishedReset.isOf(stored?.user.id));
  });

  useEffect(() => {
    let settled = false;
    const leave = signInChanges.listen((event, next) => {
      settled = true;
      onEvent(event, next);
    });
    void storedSession().then((stored) => {
      const left = takeCutShort();
      if (left) forgetUser(left);
      if (!settled) onStored(stored);
    });
    if (mailLink)
      import('./openMailLink')
        .then(({ openMailLink }) => openMailLink(mailLink))
        .catch(() => tell('No connection. Open the link from your mail again once you are online.', 'error'));
    return () => {
      settled = true;
      leave();
    };
  }, []);

  // Renewed at once when the connection is back, and ended when the backend refuses it.
  useEffect(() => {
    if (!userId) return;
    const renew = () => void callerToken().catch(() => {});
    const timer = setInterval(renew, REVALIDATE_MS);
    const leave = watchConnection((isConnected) => isConnected && renew());
    return () => {
      clearInterval(timer);
      leave();
    };
  }, [userId]);

  // Started without a network, or before the row was there.
  const reread = useEffectEvent(readProfile);
  const isMissing = userId !== null && !loading && !profile;
  useEffect(() => {
    if (!isMissing) return;
    const timer = setInterval(() => void reread(userId), REREAD_MS);
    return () => clearInterval(timer);
  }, [userId, isMissing]);

  useEffect(() => {
    if (profile) void KeptHelp.keep(profile.id, helpOf(profile));
  }, [profile]);

  const signOut: AuthState['signOut'] = async (first) => {
    leaving.current = userId;
    const done = await first?.();
    const stays = !!first && !done;
    if (!stays) {
      await endSession(userId);
      enter(await storedSession());
    }
    leaving.current = null;
    if (stays && here.current) void readProfile(here.current, true);
    else if (stays) tellEnded();
    return done;
  };

  const refreshProfile = async () => {
    if (userId) await readProfile(userId, true);
  };

  const updateProfile: AuthState['updateProfile'] = async (changes) => {
    if (!userId) return null;
    const store = userManager().then(
      (users) => users.updateProfile(userId, changes),
      () => null,
    );
    // Whoever disappears meanwhile waits for it, also while its code is on its way.
    const stored = await profileChanges.follow(store);
    if (!stored || here.current !== userId) return stored;
    const tellsAge = 'birth_date' in changes || 'birth_year' in changes;
    if (tellsAge) resetViewerAge();
    // A read that began before knows nothing of the change.
    startRead();
    setProfile((now) => ({ ...now, ...stored }) as SessionProfile);
    // The backend works out the age, what it closes, and whether there is still something to come back from.
    if (tellsAge || 'identity_mode' in changes) void readProfile(userId, true);
    return stored;
  };

  const endRecovery = () => setRecovery(false);

  return (
    <AuthContext
      value={{
        session,
        user: session?.user ?? null,
        profile,
        loading,
        recoveryMode,
        signOut,
        refreshProfile,
        updateProfile,
        endRecovery,
      }}
    >
      {children}
    </AuthContext>
  );
}
