import { useEffect } from 'react';
import { useRead } from '../data/kit/useRead';
import { BlockManager } from '../data/people/blockManager';
import { useAuth } from '../shell/session/useAuth';
import { eventStore } from './eventStore';

/** Loads the user's blocked hosts, so that their events are hidden from lists. */
export function useLoadBlockedHosts() {
  const userId = useAuth().user?.id ?? '';
  const { value } = useRead(userId, () => BlockManager.readBlockedIds(userId));
  useEffect(() => {
    for (const id of value ?? []) eventStore.block(id, true);
  }, [value]);
}
