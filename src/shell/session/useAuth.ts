import type { Session, User } from '@supabase/supabase-js';
import { useContext } from 'react';
import { createAppContext } from '../../core/hooks/createAppContext';
import type { OwnProfile, Update } from '../../data/records';
import type { SessionProfile } from './ownProfile';

export interface AuthState {
  session: Session | null;
  /** Null if no user is signed in. */
  user: User | null;
  /** The signed-in user's own row; null until it has loaded. */
  profile: SessionProfile | null;
  /** True until the session and the profile are known. */
  loading: boolean;
  /** The user has opened a recovery link, but not chosen a new password yet. */
  recoveryMode: boolean;
  /**
   * Signs the user out. `first` runs before that, such as an account deletion, and its result is returned. If
   * it returns nothing, the user stays signed in.
   */
  signOut: <T>(first?: () => Promise<T>) => Promise<T | undefined>;
  refreshProfile: () => Promise<void>;
  /** Stores profile changes. Returns the stored columns, or null if nothing was stored. */
  updateProfile: (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;
  endRecovery: () => void;
}

export const AuthContext = createAppContext<AuthState | null>(null);

export const useAuth = () => useContext(AuthContext) as AuthState;
