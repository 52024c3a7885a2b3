import { useEffect, useEffectEvent, useState } from 'react';
import { useReading } from '../../core/hooks/inTurn';
import { useLatest } from '../../core/hooks/useLatest';
import { useBackOnline } from '../../device/network/useBackOnline';
import type { LoadState } from '../../ui/ListStates';
import { useReload } from './useReload';

/**
 * What a screen reads, as `ListStates` takes it. A read that answers undefined (or raises) has failed, which is
 * never the same as finding nothing; what was shown before stays meanwhile. Another `subject` begins anew; another
 * `part` of the same (its order, how much of it) is read while the last one stays.
 */
export function useRead<T>(subject: string, read: () => Promise<T | undefined>, part = '') {
  const [held, setHeld] = useState<{ subject: string; state: LoadState; value?: T }>({
    subject,
    state: 'loading',
  });
  const start = useLatest();

  const load = async () => {
    const isLatest = start();
    setHeld((now) => ({ subject, state: 'loading', value: now.subject === subject ? now.value : undefined }));
    const value = await read().catch(() => undefined);
    if (!isLatest()) return;
    setHeld((now) => (value === undefined ? { ...now, state: 'error' } : { subject, state: 'ready', value }));
  };
  const onSubject = useEffectEvent(load);
  useEffect(() => void onSubject(), [subject, part]);
  useBackOnline(() => {
    if (held.state === 'error') void load();
  });
  const reload = useReload(held.state === 'loading', load);

  const isCurrent = held.subject === subject;
  useReading(!isCurrent || (held.state === 'loading' && held.value === undefined));
  return {
    state: isCurrent ? held.state : 'loading',
    value: isCurrent ? held.value : undefined,
    reload,
    /** Changes what was read by what was told since; false while it is being read, or was not. */
    change(make: (value: T) => T) {
      if (!isCurrent || held.state !== 'ready') return false;
      setHeld((now) =>
        now.subject === subject && now.value !== undefined ? { ...now, value: make(now.value) } : now,
      );
      return true;
    },
  } as const;
}
