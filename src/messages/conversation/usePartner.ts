import { useEffect, useState } from 'react';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type Presence, PresenceManager } from '../../data/people/presenceManager';
import { watchPresence } from '../../data/people/watchPresence';
import type { Doors } from '../../shell/doors';

const readPeople = (ids: string[]) =>
  callRead('Conversation.people', () =>
    backendClient.from('profiles').select('id, username, avatar_url, writing_style').in('id', ids),
  );
const countCrossings = (p_user_a: string, p_user_b: string) =>
  callRead('Conversation.crossings', () => backendClient.rpc('count_path_crossings', { p_user_a, p_user_b }));

/** With whom somebody talks, as they are at this moment. `given` is what the opener knew of them. */
export function usePartner(userId: string, given: Doors['conversation']['partner']) {
  const partnerId = given.id;
  const [people, setPeople] = useState<NonNullable<Awaited<ReturnType<typeof readPeople>>>>([]);
  const [presence, setPresence] = useState<Presence | null>(null);
  const [silences, setSilences] = useState(0);
  const [crossings, setCrossings] = useState(0);

  useEffect(() => {
    const look = () => {
      // Whoever can't be read any more keeps the name under which they wrote.
      void readPeople([userId, partnerId]).then((read) => {
        const isRead = (id: string) => read?.some((one) => one.id === id);
        if (read) setPeople((known) => [...read, ...known.filter(({ id }) => !isRead(id))]);
      });
      void PresenceManager.read(partnerId).then((read) => read && setPresence(read));
    };
    look();
    void countCrossings(userId, partnerId).then((count) => count && setCrossings(count));
    const hear = ({ is_online, last_seen }: Presence) => {
      look();
      if (!is_online && !last_seen) setSilences((count) => count + 1);
    };
    return watchPresence(partnerId, userId, hear);
  }, [userId, partnerId]);

  return {
    partner: {
      username: '',
      avatar_url: null,
      ...given,
      ...people.find(({ id }) => id === partnerId),
      ...presence,
    },
    /** Of either of the two. */
    writingStyle: (id: string) => people.find((one) => one.id === id)?.writing_style ?? undefined,
    /** How often the partner fell silent: each time the backend is asked anew whether the two may still talk directly. */
    silences,
    crossings,
  };
}
