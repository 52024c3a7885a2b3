import { useEffect } from 'react';
import { openSignUp } from '../screens';
import { useAuth } from '../session/useAuth';
import type { Navigation } from '../useNavigation';
import { Invitation } from './invitation';

/**
 * Handles an invitation: opens the sign-up for signed-out users, and reports the invitation once the user has
 * signed in.
 */
export function useInvitation({ isInvited, invitationHandled }: Navigation) {
  const { user, loading } = useAuth();
  const userId = user?.id;
  useEffect(() => {
    if (loading) return;
    if (userId) void Invitation.claim();
    else if (isInvited) openSignUp();
    if (isInvited) invitationHandled();
  }, [userId, loading, isInvited]);
}
