import { useEffect, useRef, useState } from 'react';
import { QueryCache } from '../../data/kit/queryCache';
import { ChatManager, type ChatMessage, type ChatWriter } from '../../data/messages/chatManager';
import { useWhenOnline } from '../../device/network/useWhenOnline';

type WriterProfile = Pick<ChatMessage, 'writer' | 'profiles'>;

/** Random delay: all phones in a room see a new writer at once, which would cause a burst of requests. */
const REQUEST_DELAY_MS = { least: 100, spread: 500 };

type WriterCards = Readonly<Record<string, ChatWriter | undefined>>;

/**
 * Profiles of a room's writers as this viewer may see them. Requests are batched, and results are cached
 * under `key`.
 */
export function useRoomWriters(
  key: string,
  eventId: string,
  onProfilesLoaded: (profiles: WriterProfile[]) => void,
) {
  const [writerCards, setWriterCards] = useState<WriterCards>(
    () => QueryCache.getStale<WriterCards>(key) ?? {},
  );
  useEffect(() => QueryCache.set(key, writerCards), [key, writerCards]);
  const requestedIds = useRef(new Set<string>());
  const queuedIds = useRef<string[]>([]);
  /** Writers whose request failed. */
  const failedIds = useRef<string[]>([]);

  const addProfiles = (profiles: WriterProfile[]) => {
    setWriterCards((now) => ({
      ...now,
      ...Object.fromEntries(profiles.map(({ writer, profiles }) => [writer, profiles])),
    }));
    onProfilesLoaded(profiles);
  };

  const fetchQueued = async () => {
    const writers = queuedIds.current;
    queuedIds.current = [];
    const profiles = await ChatManager.readWriters(eventId, writers);
    // Lets the writer's next message request the profile again.
    for (const writer of writers) requestedIds.current.delete(writer);
    if (profiles) addProfiles(profiles);
    else failedIds.current.push(...writers);
  };

  const requestWriter = (writer: string) => {
    if (writerCards[writer] || requestedIds.current.has(writer)) return;
    requestedIds.current.add(writer);
    if (!queuedIds.current.length)
      setTimeout(fetchQueued, REQUEST_DELAY_MS.least + Math.random() * REQUEST_DELAY_MS.spread);
    queuedIds.current.push(writer);
  };
  // Retry failed requests once online: the writers' messages may be visible already.
  useWhenOnline(() => failedIds.current.splice(0).forEach(requestWriter));

  return { writerCards, addProfiles, requestWriter };
}
