import { useEffect, useRef, useState } from 'react';
import { readOwnList } from '../../core/store/readOwnList';
import { storage } from '../../core/store/storage';
import { showToast } from '../../core/toast';
import { haptics } from '../../device/haptics';

const SIGNED_OUT_KEY = '@user_plan:anon';
const NO_IDS: ReadonlySet<string> = new Set();

/** Returns the events the user plans to visit. The plan is stored only on this device. */
export function useScoutPlan(userId: string | null) {
  const key = userId ? `@user_plan:${userId}` : SIGNED_OUT_KEY;
  const [savedPlan, setSavedPlan] = useState({ key, ids: NO_IDS });
  const ids = savedPlan.key === key ? savedPlan.ids : NO_IDS;
  const changed = useRef(false);

  useEffect(() => {
    let current = true;
    changed.current = false;
    void readOwnList(key, SIGNED_OUT_KEY).then((storedIds) => {
      if (!current || changed.current) return;
      setSavedPlan({ key, ids: new Set(storedIds.filter((id) => typeof id === 'string')) });
    });
    return () => {
      current = false;
    };
  }, [key]);

  return {
    isPlanned: (eventId: string) => ids.has(eventId),
    toggle(eventId: string) {
      const next = new Set(ids);
      if (next.delete(eventId)) showToast('Removed event from your scout plan', 'info');
      else {
        next.add(eventId);
        showToast('Added event to your scout plan!', 'success');
        haptics.success();
      }
      changed.current = true;
      setSavedPlan({ key, ids: next });
      void storage.setJson(key, [...next]);
    },
  };
}
