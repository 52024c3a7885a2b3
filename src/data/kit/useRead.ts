import { useEffect, useEffectEvent, useState } from 'react';
import { usePendingSection } from '../../core/hooks/revealOrder';
import { useLatest } from '../../core/hooks/useLatest';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import type { LoadState } from '../../ui/ListStates';
import { useReload } from './useReload';

/**
 * What a screen reads, as `ListStates` takes it. A read that answers undefined (or raises) has failed, which is
 * never the same as finding nothing; what was shown before stays meanwhile. Another `subject` begins anew; another
 * `part` of the same (its order, how much of it) is read while the last one stays.
 */
export function useRead<T>(subject: string, read: () => Promise<T | undefined>, part = '') {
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
  useEffect(() => void onSubject(), [subject, part]);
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
    /** Changes what was read by what was told since; false while it is being read, or was not. */
    change(make: (value: T) => T) {
      if (!isCurrent || result.state !== 'ready') return false;
      setResult((now) =>
        now.subject === subject && now.value !== undefined ? { ...now, value: make(now.value) } : now,
      );
      return true;
    },
  } as const;
}
