import { useEffect } from 'react';
import { useRead } from '../data/kit/useRead';
import { BlockManager } from '../data/people/blockManager';
import { useAuth } from '../shell/session/useAuth';
import { eventStore } from './eventStore';

/** Whom the person blocked on another day, or elsewhere, hosts nothing in their lists either. */
export function useLoadBlockedHosts() {
  const userId = useAuth().user?.id ?? '';
  const { value } = useRead(userId, () => BlockManager.readBlockedIds(userId));
  useEffect(() => {
    for (const id of value ?? []) eventStore.block(id, true);
  }, [value]);
}
