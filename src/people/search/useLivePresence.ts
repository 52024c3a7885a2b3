import { useEffect, useRef, useState } from 'react';
import { useProfileSignals } from '../../data/people/useProfileSignals';
import type { Profile } from '../../data/records';

type PresenceByUser = Record<string, Pick<Profile, 'is_online' | 'last_seen'>>;

const RENDER_INTERVAL_MS = 1000;

/**
 * Adds live presence to a list of people, rendered at most once a second. `onHidden` receives the ids of
 * people who become invisible.
 */
export function useLivePresence<P extends { id: string }>(
  userId: string | null,
  people: readonly P[],
  onHidden: (id: string) => void,
): readonly P[] {
  const [rendered, setRendered] = useState<{ people: readonly P[]; updates: PresenceByUser }>({
    people,
    updates: {},
  });
  const pending = useRef<{ updates: PresenceByUser; timer?: ReturnType<typeof setTimeout> }>({ updates: {} });

  const renderPending = () => {
    const { updates } = pending.current;
    pending.current = { updates: {} };
    setRendered((now) => ({ people, updates: { ...(now.people === people && now.updates), ...updates } }));
  };
  useEffect(
    () => () => {
      clearTimeout(pending.current.timer);
      pending.current = { updates: {} };
    },
    [],
  );

  const ids = userId ? people.map(({ id }) => id) : [];
  useProfileSignals('discover_presence', ids, ({ user_id, is_online, last_seen, is_farewell }) => {
    if (is_farewell) return onHidden(user_id);
    pending.current.updates[user_id] = { is_online, last_seen };
    pending.current.timer ??= setTimeout(renderPending, RENDER_INTERVAL_MS);
  });

  if (rendered.people !== people) return people;
  return people.map((person) => ({ ...person, ...rendered.updates[person.id] }));
}
