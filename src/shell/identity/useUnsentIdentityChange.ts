import { useEffect, useEffectEvent, useState } from 'react';
import { sendDelayedEdit } from '../../core/backend/ownProfileRow';
import { createTaskQueue } from '../../core/createTaskQueue';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { storage } from '../../core/store/storage';
import { showToast } from '../../core/toast';
import { onReconnect } from '../../device/network/connection';
import { useAuth } from '../session/useAuth';
import type { IdentitySettings } from './identitySettings';

export type IdentityChange = IdentitySettings & { chosenAt: number };

/** Storage key of a choice that waits for a connection, also after a restart. */
export const unsentIdentityKey = (userId: string) => `yolv_identity_unsent:${userId}`;
const RESEND_MS = 5000;
export const NOT_SAVED_TEXT = 'Not saved yet — others see the change once you are connected again.';

/**
 * Returns whether to drop the choice: an old one must not reveal a user who has hidden on another device
 * since.
 */
const isOutdated = (choice: IdentityChange, editedAt: number) =>
  (choice.identity_mode === 'public' || choice.is_beacon_active) && editedAt > choice.chosenAt;

/**
 * Sends the choice until it is stored or another device has changed the profile. Returns the queue for these
 * changes, so that an older one never arrives last.
 */
export function useUnsentIdentityChange(
  userId: string | null,
  unsent: IdentityChange | null,
  /** True if the choice was made in an earlier app session. */
  isOld: boolean,
  onSettled: (choice: IdentityChange) => void,
) {
  const { updateProfile, refreshProfile } = useAuth();
  const [enqueue] = useState(createTaskQueue);
  const write = useEffectEvent(({ chosenAt: _, ...change }: IdentityChange) => updateProfile(change));
  const refetchProfile = useEffectEvent(() => refreshProfile());
  const settle = useEffectEvent(onSettled);
  useEffect(() => {
    if (!userId || !unsent) return;
    let current = true;
    let retry: ReturnType<typeof setTimeout> | undefined;
    let hasWarned = false;
    const endHiding = unsent.identity_mode === 'public' ? null : pendingPrivacyChange.trackSwitch(userId);
    const attempt = async (isLate: boolean) => {
      if (!current) return null;
      if (!isLate) return write(unsent);
      return sendDelayedEdit(userId, async (row, editedAt) => {
        if (!current) return null;
        if (!isOutdated(unsent, editedAt)) return write(unsent);
        await refetchProfile();
        if (row.identity_mode !== unsent.identity_mode)
          showToast('Not saved: your profile has changed since. Choose again.', 'warning');
        return true;
      });
    };
    const send = async (isLate: boolean) => {
      const isDone = await enqueue(() => attempt(isLate));
      if (!current) return;
      if (isDone) {
        await storage.remove(unsentIdentityKey(userId));
        return settle(unsent);
      }
      if (!hasWarned) showToast(NOT_SAVED_TEXT, 'warning');
      hasWarned = true;
      retry = setTimeout(sendAgain, RESEND_MS);
    };
    const sendAgain = () => {
      clearTimeout(retry);
      retry = undefined;
      void send(true);
    };
    void send(isOld);
    const stopWaiting = onReconnect(() => retry && sendAgain());
    return () => {
      current = false;
      endHiding?.();
      stopWaiting();
      clearTimeout(retry);
    };
  }, [userId, unsent, isOld, enqueue]);
  return enqueue;
}
