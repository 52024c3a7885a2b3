import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import { createSessionGuard, onSignOut } from '../../core/store/userSession';
import { showToast } from '../../core/toast';
import { refetchSpreadMs } from '../../data/events/eventBroadcasts';
import { createDmRoom, giveStar, type PresentPerson, readPresence } from '../../data/events/night/presence';
import { useReload } from '../../data/kit/useReload';
import type { Event } from '../../data/records';
import { haptics } from '../../device/haptics';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openConversation } from '../../shell/screens';

/** People by event and viewer, so that a remounted card has its full height at once. */
const cachedPeople = createKeyedStore<PresentPerson[] | null>(null);
onSignOut(cachedPeople.clear);

/** Announces new matches and creates their chat room. Runs on both devices, no matter who starred last. */
function announceNewMatches(userId: string, previousPeople: PresentPerson[], now: PresentPerson[]) {
  const isNew = ({ id, isMatch }: PresentPerson) =>
    isMatch && !previousPeople.some((person) => person.id === id && person.isMatch);
  for (const person of now.filter(isNew)) {
    void createDmRoom(userId, person.id);
    haptics.success();
    showToast('💬 Mutual match! A chat room is open for 48h', 'success');
  }
}

/** Returns the people who are at an event and functions to star and message them. */
export function usePresentPeople({ id: eventId }: Event, userId: string | null, isHere: boolean) {
  const key = `${eventId} ${userId}`;
  const people = useKeyedValue(cachedPeople, key);
  const [isReading, setReading] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [starredIds, setStarredIds] = useState<readonly string[]>([]);
  const startRead = useLatest();
  const change = useOptimisticWrite();

  const read = async () => {
    // Signed-out users see only the count from the event row.
    if (!userId) return;
    const isLatest = startRead();
    const isSameSession = createSessionGuard();
    setReading(true);
    const now = await readPresence(eventId);
    if (!isLatest() || !isSameSession()) return;
    setReading(false);
    setFailed(!now);
    if (!now) return;
    const previousPeople = cachedPeople.get(key);
    cachedPeople.set(key, now);
    if (userId && previousPeople) announceNewMatches(userId, previousPeople, now);
    return now;
  };
  const onSubjectChange = useEffectEvent(read);
  useEffect(() => void onSubjectChange(), [key]);
  useWhenOnline(() => {
    if (hasFailed) void read();
  });
  const reload = useReload(isReading, () => void read());
  // Refetch after a Touch Down: it unlocks the whole list. Before that, only friends are listed.
  const isStale = !!people && isHere !== people.some(({ id }) => id === userId);
  useEffect(() => void (isStale && onSubjectChange()), [isStale]);
  const getRefetchDelay = () => refetchSpreadMs(people?.length ?? 0);
  useEventBroadcasts(eventId, 'presence', reload, undefined, getRefetchDelay);
  // Refetch the list less often for arrivals: a separate broadcast updates their number immediately.
  useEventBroadcasts(eventId, 'arrivals', reload, undefined, () => 5 * getRefetchDelay());

  return {
    /** Null while loading. */
    people:
      people?.map((person) => (starredIds.includes(person.id) ? { ...person, isStarred: true } : person)) ??
      null,
    hasFailed,
    reload,
    messagePerson({ id, name, avatarUrl }: PresentPerson) {
      // Create the room again: the first attempt may have failed because of a bad connection.
      if (userId) void createDmRoom(userId, id);
      openConversation({ id, username: name ?? '', avatar_url: avatarUrl });
    },
    async star({ id, isStarred }: PresentPerson) {
      if (!userId || isStarred || starredIds.includes(id)) return;
      haptics.medium();
      const isStored = await change({
        key: id,
        apply: () => setStarredIds((all) => [...all, id]),
        write: () => giveStar(userId, id, eventId),
        undo: () => setStarredIds((all) => all.filter((person) => person !== id)),
        message: 'Could not star — try again',
      });
      if (!isStored) return;
      const isMatch = (await read())?.some((person) => person.id === id && person.isMatch);
      if (!isMatch) showToast('Star sent!', 'vibe');
    },
  };
}
