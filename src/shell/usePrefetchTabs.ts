import { useEffect } from 'react';
import { isScrolling, runWhenIdle } from '../core/whenIdle';
import { NetworkMonitor } from '../device/network/networkMonitor';
import { preloadComponent } from '../ui/lazyComponent';
import { useAuth } from './session/useAuth';
import type { TabKey, TabTable } from './tabs';

const START_DELAY_MS = 5000;
const TAB_INTERVAL_MS = 2500;
const IDLE_TIMEOUT_MS = 10_000;

/**
 * Loads the code of the most likely next tabs in idle time after startup. Mounting their screens too took 11
 * % of the work in the first 16 seconds, so they mount when pressed.
 */
export function usePrefetchTabs(tabs: TabTable) {
  const userId = useAuth().user?.id;
  useEffect(() => {
    const keys: TabKey[] = userId ? ['explore', 'notifications', 'chats', 'profile'] : ['explore'];
    let timer: ReturnType<typeof setTimeout>;
    const step = () => {
      const next = isScrolling() ? undefined : keys.shift();
      if (next) runWhenIdle(() => void preloadComponent(tabs[next]).catch(() => {}), IDLE_TIMEOUT_MS);
      if (keys.length) timer = setTimeout(step, TAB_INTERVAL_MS);
    };
    const start = async () => {
      if (!(await NetworkMonitor.isMetered())) step();
    };
    timer = setTimeout(start, START_DELAY_MS);
    return () => clearTimeout(timer);
  }, [userId, tabs]);
}
