import { useEffect, useState } from 'react';
import { useResumeCount } from '../../ui/useResumeCount';
import { emailChangeRequested, forgetEmailChange, readEmailChange, refreshSession } from './emailChange';
import { useAuth } from './useAuth';

/** Returns the new email address that the user has requested, until both addresses have confirmed it. */
export function useEmailChange() {
  const { user } = useAuth();
  const userId = user?.id;
  const email = user?.email;
  const [newEmail, setNewEmail] = useState<string | null>(null);
  const resumeCount = useResumeCount();

  useEffect(() => {
    if (!userId) return;
    let isCurrent = true;
    const read = async () => {
      const change = await readEmailChange(userId);
      if (isCurrent) setNewEmail(change?.email ?? null);
      return change;
    };
    // The links may have been opened elsewhere. The session of this device is then up to an hour old.
    void read().then((change) => change && refreshSession());
    const leave = emailChangeRequested.watch(() => void read());
    return () => {
      isCurrent = false;
      leave();
    };
  }, [userId, resumeCount]);

  const isConfirmed = newEmail !== null && newEmail === email;
  useEffect(() => {
    if (isConfirmed && userId) void forgetEmailChange(userId);
  }, [isConfirmed, userId]);
  return isConfirmed ? null : newEmail;
}
