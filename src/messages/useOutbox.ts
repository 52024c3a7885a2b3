import { useEffect } from 'react';
import { storage } from '../core/store/storage';
import { useAuth } from '../shell/session/useAuth';
import { unsentKey } from './conversation/unsentKey';

const AFTER_START_MS = 2000;

/** What was written and not sent when the app ended goes out, also when nobody opens its conversation. */
export function useOutbox() {
  const userId = useAuth().user?.id;
  useEffect(() => {
    if (!userId) return;
    const timer = setTimeout(async () => {
      if (!(await storage.keys(unsentKey(userId))).length) return;
      const { outbox } = await import('./conversation/outbox');
      outbox.open(userId);
    }, AFTER_START_MS);
    return () => clearTimeout(timer);
  }, [userId]);
}
