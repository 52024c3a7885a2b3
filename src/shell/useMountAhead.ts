import { useEffect, useEffectEvent } from 'react';
import { isScrolling, whenIdle } from '../core/whenIdle';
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
    const step = () => {
      // Beside a list that runs, a screen would hold up its frames, and be begun anew with most of them.
      const next = isScrolling() ? undefined : ahead.shift();
      if (next) whenIdle(() => gone || mountNow(next), PATIENCE_MS);
      if (ahead.length) timer = setTimeout(step, STEP_MS);
    };
    let timer = setTimeout(step, FIRST_MS);
    return () => {
      gone = true;
      clearTimeout(timer);
    };
  }, [userId]);
}
