import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { getAccessToken } from '../../core/backend/backendClient';
import { authChanges } from '../../core/backend/ownSession';
import { useLatest } from '../../core/hooks/useLatest';
import { showToast } from '../../core/toast';
import { SavedSosDetails, sosDetailsOf } from '../../data/people/emergencyContacts';
import { pendingProfileUpdates } from '../../data/people/pendingProfileUpdates';
import { PresenceManager } from '../../data/people/presenceManager';
import { resetViewerAge, setViewerProfile } from '../../data/people/viewerAge';
import { watchConnection } from '../../device/network/networkState';
import { knownDevice } from './knownDevice';
import { pendingPasswordReset, takeMailLink } from './mailLink';
import { readOwnProfile, type SessionProfile } from './ownProfile';
import {
  clearSigningOut,
  restoreSession,
  takeInitialSession,
  takeInterruptedSignOut,
} from './restoreSession';
import { clearUserData, endSession } from './signOut';
import { AuthContext, type AuthState } from './useAuth';

const SESSION_CHECK_MS = 600_000;
const PROFILE_RETRY_MS = 15_000;
const showSignedOutToast = () => showToast('You were signed out. Sign in again to go on.', 'warning');

const loadUserManager = () => import('../../data/people/userManager').then(({ UserManager }) => UserManager);

/** Provides the session and profile of the user. Both may arrive shortly after the first render. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [first] = useState(takeInitialSession);
  const [session, setSession] = useState<Session | null>(first ?? null);
  const [profile, setProfile] = useState<SessionProfile | null>(null);
  const [loading, setLoading] = useState(first !== null);
  const [recoveryMode, setRecoveryMode] = useState(false);
  // Read the email link before any child component reads the URL.
  const [mailLink] = useState(takeMailLink);
  const startRead = useLatest();
  const currentUserId = useRef<string | null>(null);
  /** User of the session at startup. It may have expired while the app was closed. */
  const initialUserId = useRef(first?.user.id ?? null);
  /** User who is signing out on this device. */
  const signingOutUserId = useRef<string | null>(null);
  const userId = session?.user.id ?? null;

  const readProfile = async (id: string, forceRefresh?: boolean) => {
    const isLatest = startRead();
    const row = await readOwnProfile(id, forceRefresh);
    if (currentUserId.current !== id || signingOutUserId.current === id) return;
    if (row === null)
      loadUserManager().then(
        (users) => users.ensureProfile(id),
        () => {},
      );
    if (row && isLatest()) {
      setViewerProfile(row);
      setProfile(row);
    }
    setLoading(false);
  };

  const setRecovery = (isOpen: boolean) => {
    pendingPasswordReset.set(isOpen ? currentUserId.current : null, mailLink?.token_hash);
    setRecoveryMode(isOpen);
  };

  const applySession = (next: Session | null) => {
    const id = next?.user.id ?? null;
    const isCurrentUser = id !== null && id === currentUserId.current;
    const before = currentUserId.current ?? initialUserId.current;
    initialUserId.current = null;
    currentUserId.current = id;
    setSession(next);
    if (isCurrentUser) return;
    // The session was ended elsewhere, for example by a new password. Without a message, the user would
    // wonder where their tickets are.
    if (before && !id && signingOutUserId.current !== before) showSignedOutToast();
    if (before && before !== id) {
      clearUserData(before);
      setRecoveryMode(false);
    }
    startRead();
    setProfile(null);
    if (!id) {
      setRecovery(false);
      return setLoading(false);
    }
    // Another tab may have been closed during its sign-out.
    void clearSigningOut();
    void readProfile(id);
    knownDevice.remember();
    void PresenceManager.goOnline(id);
  };

  const onEvent = useEffectEvent((event: AuthChangeEvent, next: Session | null) => {
    applySession(next);
    // All open tabs receive this event. Only the tab with the email link asks for the new password.
    if (event === 'PASSWORD_RECOVERY' && mailLink?.type === 'recovery') setRecovery(true);
  });
  const onStored = useEffectEvent((stored: Session | null) => {
    applySession(stored);
    setRecoveryMode(pendingPasswordReset.isFor(stored?.user.id));
  });

  useEffect(() => {
    let isSettled = false;
    const leave = authChanges.watch((event, next) => {
      isSettled = true;
      onEvent(event, next);
    });
    void restoreSession().then((stored) => {
      const left = takeInterruptedSignOut();
      if (left) clearUserData(left);
      if (!isSettled) onStored(stored);
    });
    if (mailLink)
      import('./openMailLink')
        .then(({ openMailLink }) => openMailLink(mailLink))
        .catch(() =>
          showToast('No connection. Open the link from your mail again once you are online.', 'error'),
        );
    return () => {
      isSettled = true;
      leave();
    };
  }, []);

  // Refreshes the session as soon as the connection returns, and ends it if the backend rejects it.
  useEffect(() => {
    if (!userId) return;
    const refreshSession = () => void getAccessToken().catch(() => {});
    const timer = setInterval(refreshSession, SESSION_CHECK_MS);
    const leave = watchConnection((isConnected) => isConnected && refreshSession());
    return () => {
      clearInterval(timer);
      leave();
    };
  }, [userId]);

  // Read a missing profile again: the app may have started offline, or before the row existed.
  const refetchProfile = useEffectEvent(readProfile);
  const isMissing = userId !== null && !loading && !profile;
  useEffect(() => {
    if (!isMissing) return;
    const timer = setInterval(() => void refetchProfile(userId), PROFILE_RETRY_MS);
    return () => clearInterval(timer);
  }, [userId, isMissing]);

  useEffect(() => {
    if (profile) void SavedSosDetails.save(profile.id, sosDetailsOf(profile));
  }, [profile]);

  const signOut: AuthState['signOut'] = async (first) => {
    signingOutUserId.current = userId;
    const done = await first?.();
    const isStillSignedIn = !!first && !done;
    if (!isStillSignedIn) {
      await endSession(userId);
      applySession(await restoreSession());
    }
    signingOutUserId.current = null;
    if (isStillSignedIn && currentUserId.current) void readProfile(currentUserId.current, true);
    else if (isStillSignedIn) showSignedOutToast();
    return done;
  };

  const refreshProfile = async () => {
    if (userId) await readProfile(userId, true);
  };

  const updateProfile: AuthState['updateProfile'] = async (changes) => {
    if (!userId) return null;
    const store = loadUserManager().then(
      (users) => users.updateProfile(userId, changes),
      () => null,
    );
    // Register the write before its code has loaded, so that "Disappear now" waits for it.
    const stored = await pendingProfileUpdates.follow(store);
    if (!stored || currentUserId.current !== userId) return stored;
    const changesAge = 'birth_date' in changes || 'birth_year' in changes;
    if (changesAge) resetViewerAge();
    // Ignore reads that started before the change.
    startRead();
    setProfile((now) => ({ ...now, ...stored }) as SessionProfile);
    // The backend calculates the age, the age limits, and whether "Disappear now" can still be undone.
    if (changesAge || 'identity_mode' in changes) void readProfile(userId, true);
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
