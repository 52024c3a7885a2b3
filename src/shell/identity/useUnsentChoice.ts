import { useEffect, useEffectEvent, useState } from 'react';
import { storeLate } from '../../core/backend/ownRow';
import { oneByOne } from '../../core/oneByOne';
import { hiding } from '../../core/store/hiding';
import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { whenBack } from '../../device/network/connection';
import { useAuth } from '../session/useAuth';
import type { Stance } from './stance';

export type Choice = Stance & { chosenAt: number };

/** Where a choice waits for a connection, also over restarts. */
export const unsentMode = (userId: string) => `yolv_identity_unsent:${userId}`;
const RESEND_MS = 5000;
export const NOT_SEEN_YET = 'Not saved yet — others see the change once you are connected again.';

/** Another device had the last word; an old choice must not show somebody who hides since. */
const isOutdated = (choice: Choice, editedAt: number) =>
  (choice.identity_mode === 'public' || choice.is_beacon_active) && editedAt > choice.chosenAt;

/**
 * Sends what was chosen here until the backend has it, or another device has had the last word. Answers what lets such
 * changes follow each other: an older choice must not arrive last.
 */
export function useUnsentChoice(
  userId: string | null,
  unsent: Choice | null,
  /** It comes from an earlier run of the app. */
  isOld: boolean,
  onSettled: (choice: Choice) => void,
) {
  const { updateProfile, refreshProfile } = useAuth();
  const [inTurn] = useState(oneByOne);
  const write = useEffectEvent(({ chosenAt: _, ...change }: Choice) => updateProfile(change));
  const reread = useEffectEvent(() => refreshProfile());
  const settle = useEffectEvent(onSettled);
  useEffect(() => {
    if (!userId || !unsent) return;
    let current = true;
    let retry: ReturnType<typeof setTimeout> | undefined;
    let told = false;
    const endHiding = unsent.identity_mode === 'public' ? null : hiding.choose(userId);
    const attempt = async (isLate: boolean) => {
      if (!current) return null;
      if (!isLate) return write(unsent);
      return storeLate(userId, async (row, editedAt) => {
        if (!current) return null;
        if (!isOutdated(unsent, editedAt)) return write(unsent);
        await reread();
        if (row.identity_mode !== unsent.identity_mode)
          tell('Not saved: your profile has changed since. Choose again.', 'warning');
        return true;
      });
    };
    const send = async (isLate: boolean) => {
      const isSettled = await inTurn(() => attempt(isLate));
      if (!current) return;
      if (isSettled) {
        await storage.remove(unsentMode(userId));
        return settle(unsent);
      }
      if (!told) tell(NOT_SEEN_YET, 'warning');
      told = true;
      retry = setTimeout(sendAgain, RESEND_MS);
    };
    const sendAgain = () => {
      clearTimeout(retry);
      retry = undefined;
      void send(true);
    };
    void send(isOld);
    const endWait = whenBack(() => retry && sendAgain());
    return () => {
      current = false;
      endHiding?.();
      endWait();
      clearTimeout(retry);
    };
  }, [userId, unsent, isOld, inTurn]);
  return inTurn;
}
