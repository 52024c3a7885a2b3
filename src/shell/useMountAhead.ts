import { useEffect, useEffectEvent } from 'react';
import { whenIdle } from '../core/whenIdle';
import { useAuth } from './session/useAuth';
import type { TabKey } from './tabs';
import type { Navigation } from './useNavigation';

const FIRST_MS = 5000;
const STEP_MS = 2500;
const PATIENCE_MS = 10_000;

/** Builds the likeliest next screens in idle time after the start. */
export function useMountAhead({ mount }: Pick<Navigation, 'mount'>) {
  const userId = useAuth().user?.id;
  const mountNow = useEffectEvent(mount);
  useEffect(() => {
    const ahead: TabKey[] = userId ? ['explore', 'notifications', 'chats', 'profile'] : ['explore'];
    let gone = false;
    const timers = ahead.map((key, at) =>
      setTimeout(() => whenIdle(() => gone || mountNow(key), PATIENCE_MS), FIRST_MS + STEP_MS * at),
    );
    return () => {
      gone = true;
      timers.forEach(clearTimeout);
    };
  }, [userId]);
}
