import { useEffect, useRef, useState } from 'react';
import { useSignals } from '../../data/people/useSignals';
import type { Profile } from '../../data/records';

type Heard = Record<string, Pick<Profile, 'is_online' | 'last_seen'>>;

const DRAWN_MS = 1000;

/** The people as they were read, with who came or went since, drawn once a second at most; `onHidden` hears who hides. */
export function usePresences<P extends { id: string }>(
  userId: string | null,
  people: readonly P[],
  onHidden: (id: string) => void,
): readonly P[] {
  const [shown, setShown] = useState<{ of: readonly P[]; heard: Heard }>({ of: people, heard: {} });
  const waiting = useRef<{ heard: Heard; timer?: ReturnType<typeof setTimeout> }>({ heard: {} });

  const draw = () => {
    const { heard } = waiting.current;
    waiting.current = { heard: {} };
    setShown((now) => ({ of: people, heard: { ...(now.of === people && now.heard), ...heard } }));
  };
  useEffect(
    () => () => {
      clearTimeout(waiting.current.timer);
      waiting.current = { heard: {} };
    },
    [],
  );

  const ids = userId ? people.map(({ id }) => id) : [];
  useSignals('discover_presence', ids, ({ user_id, is_online, last_seen, is_farewell }) => {
    if (is_farewell) return onHidden(user_id);
    waiting.current.heard[user_id] = { is_online, last_seen };
    waiting.current.timer ??= setTimeout(draw, DRAWN_MS);
  });

  if (shown.of !== people) return people;
  return people.map((person) => ({ ...person, ...shown.heard[person.id] }));
}
