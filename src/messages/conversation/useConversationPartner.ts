import { useEffect, useState } from 'react';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type Presence, PresenceManager } from '../../data/people/presenceManager';
import { watchPresence } from '../../data/people/watchPresence';
import type { ScreenParams } from '../../shell/screens';

const readProfiles = (ids: string[]) =>
  callRead('Conversation.people', () =>
    backendClient.from('profiles').select('id, username, avatar_url, writing_style').in('id', ids),
  );
const countCrossings = (p_user_a: string, p_user_b: string) =>
  callRead('Conversation.crossings', () => backendClient.rpc('count_path_crossings', { p_user_a, p_user_b }));

/** Returns the partner's current profile and presence. `initialPartner` is the data of the calling screen. */
export function useConversationPartner(
  userId: string,
  initialPartner: ScreenParams['conversation']['partner'],
) {
  const partnerId = initialPartner.id;
  const [people, setPeople] = useState<NonNullable<Awaited<ReturnType<typeof readProfiles>>>>([]);
  const [presence, setPresence] = useState<Presence | null>(null);
  const [silentOfflineCount, setSilentOfflineCount] = useState(0);
  const [crossings, setCrossings] = useState(0);

  useEffect(() => {
    const refetch = () => {
      // Keep the known name of a profile that is no longer readable.
      void readProfiles([userId, partnerId]).then((read) => {
        const isRead = (id: string) => read?.some((person) => person.id === id);
        if (read) setPeople((previous) => [...read, ...previous.filter(({ id }) => !isRead(id))]);
      });
      void PresenceManager.read(partnerId).then((read) => read && setPresence(read));
    };
    refetch();
    void countCrossings(userId, partnerId).then((count) => count && setCrossings(count));
    const onPresence = ({ is_online, last_seen }: Presence) => {
      refetch();
      if (!is_online && !last_seen) setSilentOfflineCount((count) => count + 1);
    };
    return watchPresence(partnerId, userId, onPresence);
  }, [userId, partnerId]);

  return {
    partner: {
      username: '',
      avatar_url: null,
      ...initialPartner,
      ...people.find(({ id }) => id === partnerId),
      ...presence,
    },
    /** Returns the writing style of the user or the partner, by id. */
    writingStyle: (id: string) => people.find((person) => person.id === id)?.writing_style ?? undefined,
    /**
     * Number of offline updates without `last_seen`, such as after a switch to ghost mode. Each one rejoins
     * the realtime channel, which checks permissions again.
     */
    silentOfflineCount,
    crossings,
  };
}
