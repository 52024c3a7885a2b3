import { useEffect } from 'react';
import { openSignUp } from '../screens';
import { useAuth } from '../session/useAuth';
import type { Navigation } from '../useNavigation';
import { Invitation } from './invitation';

/** Follows an invitation: a guest makes an account, and whoever sent it learns of the new member. */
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
