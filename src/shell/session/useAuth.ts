import type { Session, User } from '@supabase/supabase-js';
import { useContext } from 'react';
import { createAppContext } from '../../core/hooks/createAppContext';
import type { OwnProfile, Update } from '../../data/records';
import type { SessionProfile } from './ownProfile';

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
  /** Whoever closes their account `first` hears nothing else of it meanwhile. Answers what that did; they stay if it did nothing. */
  signOut: <T>(first?: () => Promise<T>) => Promise<T | undefined>;
  refreshProfile: () => Promise<void>;
  /** Answers the stored row, or null when nothing was stored. */
  updateProfile: (changes: Update<'profiles'>) => Promise<Partial<OwnProfile> | null>;
  endRecovery: () => void;
}

export const AuthContext = createAppContext<AuthState | null>(null);

export const useAuth = () => useContext(AuthContext) as AuthState;
