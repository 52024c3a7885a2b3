import { useEffect, useRef, useState } from 'react';
import { ownList } from '../../core/store/ownList';
import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { haptics } from '../../device/haptics';

const GUEST_KEY = '@user_plan:anon';
const NOTHING: ReadonlySet<string> = new Set();

/** The events somebody means to visit; the plan never leaves this device. */
export function useScoutPlan(userId: string | null) {
  const key = userId ? `@user_plan:${userId}` : GUEST_KEY;
  const [kept, setKept] = useState({ key, ids: NOTHING });
  const ids = kept.key === key ? kept.ids : NOTHING;
  const changed = useRef(false);

  useEffect(() => {
    let current = true;
    changed.current = false;
    void ownList(key, GUEST_KEY).then((stored) => {
      if (!current || changed.current) return;
      setKept({ key, ids: new Set(stored.filter((id) => typeof id === 'string')) });
    });
    return () => {
      current = false;
    };
  }, [key]);

  return {
    isPlanned: (eventId: string) => ids.has(eventId),
    toggle(eventId: string) {
      const next = new Set(ids);
      if (next.delete(eventId)) tell('Removed event from your scout plan', 'info');
      else {
        next.add(eventId);
        tell('Added event to your scout plan!', 'success');
        haptics.success();
      }
      changed.current = true;
      setKept({ key, ids: next });
      void storage.setJson(key, [...next]);
    },
  };
}
