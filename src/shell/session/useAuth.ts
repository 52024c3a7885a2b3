import type { Session, User } from '@supabase/supabase-js';
import { useContext } from 'react';
import { createAppContext } from '../../core/hooks/createAppContext';
import type { OwnProfile, Update } from '../../data/records';
import type { SessionProfile } from './ownProfile';

export interface AuthState {
  session: Session | null;
  /** Null for a guest. */
  user: User | null;
  /** The signed-in user's own row; null until it has loaded. */
  profile: SessionProfile | null;
  /** True until the session and the profile are known. */
  loading: boolean;
  /** The user has opened a recovery link, but not chosen a new password yet. */
  recoveryMode: boolean;
  /**
   * Runs `first`, such as an account deletion, without showing session messages, and returns its result. The
   * user stays signed in if it returns nothing.
   */
  signOut: <T>(first?: () => Promise<T>) => Promise<T | undefined>;
  refreshProfile: () => Promise<void>;
  /** Returns the stored row, or null if nothing was stored. */
  updateProfile: (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;
  endRecovery: () => void;
}

export const AuthContext = createAppContext<AuthState | null>(null);

export const useAuth = () => useContext(AuthContext) as AuthState;
