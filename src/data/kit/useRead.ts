import { useEffect, useEffectEvent, useState } from 'react';
import { usePendingSection } from '../../core/hooks/revealOrder';
import { useLatest } from '../../core/hooks/useLatest';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import type { LoadState } from '../../ui/ListStates';
import { useReload } from './useReload';

/**
 * Reads data for a screen, in the form that `ListStates` expects. A failed read (undefined or an exception)
 * keeps the old value. A new `subject` resets the state; a new `refetchKey` keeps the old value while it
 * loads.
 */
export function useRead<T>(subject: string, read: () => Promise<T | undefined>, refetchKey = '') {
  const [result, setResult] = useState<{ subject: string; state: LoadState; value?: T }>({
    subject,
    state: 'loading',
  });
  const start = useLatest();

  const load = async () => {
    const isLatest = start();
    setResult((now) => ({
      subject,
      state: 'loading',
      value: now.subject === subject ? now.value : undefined,
    }));
    const value = await read().catch(() => undefined);
    if (!isLatest()) return;
    setResult((now) =>
      value === undefined ? { ...now, state: 'error' } : { subject, state: 'ready', value },
    );
  };
  const onSubject = useEffectEvent(load);
  useEffect(() => void onSubject(), [subject, refetchKey]);
  useWhenOnline(() => {
    if (result.state === 'error') void load();
  });
  const reload = useReload(result.state === 'loading', load);

  const isCurrent = result.subject === subject;
  usePendingSection(!isCurrent || (result.state === 'loading' && result.value === undefined));
  return {
    state: isCurrent ? result.state : 'loading',
    value: isCurrent ? result.value : undefined,
    reload,
    /** Applies an update to the loaded value. Returns false if nothing is loaded. */
    change(make: (value: T) => T) {
      if (!isCurrent || result.state !== 'ready') return false;
      setResult((now) =>
        now.subject === subject && now.value !== undefined ? { ...now, value: make(now.value) } : now,
      );
      return true;
    },
  } as const;
}
