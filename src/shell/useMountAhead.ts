import { useEffect, useEffectEvent } from 'react';
import { useAuth } from './session/useAuth';
import type { TabKey } from './tabs';
import type { Navigation } from './useNavigation';

const FIRST_MS = 5000;
const STEP_MS = 2500;
const PATIENCE_MS = 10_000;

const whenIdle = (act: () => void) =>
  typeof requestIdleCallback === 'function' ? requestIdleCallback(act, { timeout: PATIENCE_MS }) : act();

/** Builds the likeliest next screens in idle time after the start. */
export function useMountAhead({ mount }: Pick<Navigation, 'mount'>) {
  const userId = useAuth().user?.id;
  const mountNow = useEffectEvent(mount);
  useEffect(() => {
    const ahead: TabKey[] = userId ? ['explore', 'notifications', 'chats', 'profile'] : ['explore'];
    let gone = false;
    const timers = ahead.map((key, at) =>
      setTimeout(() => whenIdle(() => gone || mountNow(key)), FIRST_MS + STEP_MS * at),
    );
    return () => {
      gone = true;
      timers.forEach(clearTimeout);
    };
  }, [userId]);
}
