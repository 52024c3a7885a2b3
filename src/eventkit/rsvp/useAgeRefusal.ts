import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import type { Event } from '../../data/records';
import { useAuth } from '../../shell/session/useAuth';
import { getAgeRefusal } from './getAgeRefusal';

/**
 * Returns the reason if the event's age limit excludes the user, otherwise null. Updates when the birthday or
 * the age limit changes.
 */
export function useAgeRefusal(event: Event) {
  const { user, profile } = useAuth();
  const [refusal, setRefusal] = useState<string | null>(null);
  const start = useLatest();
  const read = useEffectEvent(async () => {
    const isLatest = start();
    const reason = user ? await getAgeRefusal(user.id, event) : null;
    if (isLatest()) setRefusal(reason);
  });
  useEffect(() => void read(), [user?.id, profile?.birth_date, event.age_restriction, event.min_age]);
  return refusal;
}
