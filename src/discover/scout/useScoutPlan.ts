import { useEffect, useRef, useState } from 'react';
import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { haptics } from '../../device/haptics';

const NOTHING: ReadonlySet<string> = new Set();

/** The events somebody means to visit; the plan never leaves this device. */
export function useScoutPlan(userId: string | null) {
  const key = `@user_plan:${userId ?? 'anon'}`;
  const [kept, setKept] = useState({ key, ids: NOTHING });
  const ids = kept.key === key ? kept.ids : NOTHING;
  const changed = useRef(false);

  useEffect(() => {
    let current = true;
    changed.current = false;
    void storage.getJson(key).then((stored) => {
      if (!current || changed.current) return;
      const known = Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [];
      setKept({ key, ids: new Set(known) });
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
