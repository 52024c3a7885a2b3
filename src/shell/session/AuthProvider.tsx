import type { AuthChangeEvent, Session, User } from '@supabase/supabase-js';
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import { backendServices } from '../../core/backendClient';
import { signInChanges } from '../../core/ownSession';
import { SecurityService } from '../../core/security';
import { useLatest } from '../../core/useLatest';
import { PresenceManager } from '../../data/presenceManager';
import type { OwnProfile, Update } from '../../data/records';
import { UserManager } from '../../data/userManager';
import { openMailLink } from './openMailLink';
import { readOwnProfile, type SessionProfile } from './ownProfile';
import { endSession, forgetUser } from './signOut';
import { sessionAtStart, storedSession } from './storedSession';

export interface AuthState {
  session: Session | null;
  /** Null for a guest. */
  user: User | null;
  /** The signed-in user's own row; null until it was read. */
  profile: SessionProfile | null;
  /** Until it is known whether somebody is signed in, and what their profile says. */
  loading: boolean;
  /** Somebody came back through a password mail and has yet to choose a new password. */
  recoveryMode: boolean;
  signOut: () => Promise<void>;
  refreshProfile: () => Promise<void>;
  /** Answers the stored row, or null when nothing was stored. */
  updateProfile: (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;
  endRecovery: () => void;
}

const REVALIDATE_MS = 600_000;
const REREAD_MS = 15_000;

const AuthContext = createContext<AuthState | null>(null);

export const useAuth = () => useContext(AuthContext) as AuthState;

/** Knows who uses the app. What is not known when it is first drawn arrives a moment later. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [first] = useState(sessionAtStart);
  const [session, setSession] = useState<Session | null>(first ?? null);
  const [profile, setProfile] = useState<SessionProfile | null>(null);
  const [loading, setLoading] = useState(first !== null);
  const [recoveryMode, setRecoveryMode] = useState(false);
  const startRead = useLatest();
  const here = useRef<string | null>(null);
  const userId = session?.user.id ?? null;

  const readProfile = async (id: string) => {
    const isLatest = startRead();
    const row = await readOwnProfile(id);
    if (here.current !== id) return;
    if (row === null) void UserManager.ensureProfile(id);
    if (row && isLatest()) setProfile(row);
    setLoading(false);
  };

  const enter = (next: Session | null) => {
    const before = here.current;
    const id = next?.user.id ?? null;
    here.current = id;
    setSession(next);
    if (id === before && id) return;
    if (before) forgetUser(before);
    startRead();
    setProfile(null);
    if (!id) return setLoading(false);
    void readProfile(id);
    void PresenceManager.goOnline(id);
  };

  const onEvent = useEffectEvent((event: AuthChangeEvent, next: Session | null) => {
    if (event === 'PASSWORD_RECOVERY') setRecoveryMode(true);
    enter(next);
  });
  const onStored = useEffectEvent(enter);

  useEffect(() => {
    let settled = false;
    const leave = signInChanges.listen((event, next) => {
      settled = true;
      onEvent(event, next);
    });
    void storedSession().then((stored) => {
      if (!settled) onStored(stored);
    });
    void openMailLink();
    return () => {
      settled = true;
      leave();
    };
  }, []);

  useEffect(() => {
    if (!session) return;
    const timer = setInterval(async () => {
      if ((await SecurityService.validateSession()) !== false) return;
      console.warn('[Shield] Session expired — refreshing...');
      await backendServices()
        .then(({ auth }) => auth.refreshSession())
        .catch(() => {});
    }, REVALIDATE_MS);
    return () => clearInterval(timer);
  }, [session]);

  // Started without a network, or before the row was there.
  const reread = useEffectEvent(readProfile);
  const isMissing = userId !== null && !loading && !profile;
  useEffect(() => {
    if (!isMissing) return;
    const timer = setInterval(() => void reread(userId), REREAD_MS);
    return () => clearInterval(timer);
  }, [userId, isMissing]);

  const signOut = async () => {
    await endSession(userId);
    enter(null);
  };

  const refreshProfile = async () => {
    if (userId) await readProfile(userId);
  };

  const updateProfile = async (changes: Update<'profiles'>) => {
    const stored = userId ? await UserManager.updateProfile(userId, changes) : null;
    if (!stored || here.current !== userId) return stored;
    // A read that began before knows nothing of the change.
    startRead();
    setProfile((now) => ({ ...now, ...stored }) as SessionProfile);
    return stored;
  };

  const endRecovery = () => setRecoveryMode(false);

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
