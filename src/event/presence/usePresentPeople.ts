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

/** By event and viewer: a card that comes back into view stands at its height at once. */
const cachedPeople = createKeyedStore<PresentPerson[] | null>(null);
onSignOut(cachedPeople.clear);

/** Both hear of it, whoever gave the second star. */
function announceNewMatches(userId: string, before: PresentPerson[], now: PresentPerson[]) {
  const isNew = ({ id, isMatch }: PresentPerson) =>
    isMatch && !before.some((person) => person.id === id && person.isMatch);
  for (const person of now.filter(isNew)) {
    void createDmRoom(userId, person.id);
    haptics.success();
    showToast('💬 Mutual match! A chat room is open for 48h', 'success');
  }
}

/** Who is at an event now, and the stars that the viewer gives them. */
export function usePresentPeople({ id: eventId }: Event, userId: string | null, isHere: boolean) {
  const key = `${eventId} ${userId}`;
  const people = useKeyedValue(cachedPeople, key);
  const [isReading, setReading] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [starredIds, setStarredIds] = useState<readonly string[]>([]);
  const startRead = useLatest();
  const change = useOptimisticWrite();

  const read = async () => {
    // To guests the event's own number says how many are there.
    if (!userId) return;
    const isLatest = startRead();
    const isSame = createSessionGuard();
    setReading(true);
    const now = await readPresence(eventId);
    if (!isLatest() || !isSame()) return;
    setReading(false);
    setFailed(!now);
    if (!now) return;
    const before = cachedPeople.get(key);
    cachedPeople.set(key, now);
    if (userId && before) announceNewMatches(userId, before, now);
    return now;
  };
  const onSubject = useEffectEvent(read);
  useEffect(() => void onSubject(), [key]);
  useWhenOnline(() => {
    if (hasFailed) void read();
  });
  const reload = useReload(isReading, () => void read());
  // A Touch Down opens the whole list; taking it back leaves friends only.
  const isStale = !!people && isHere !== people.some(({ id }) => id === userId);
  useEffect(() => void (isStale && onSubject()), [isStale]);
  const patience = () => refetchSpreadMs(people?.length ?? 0);
  useEventBroadcasts(eventId, 'presence', reload, undefined, patience);
  // The number of those who are there is told at once, whoever comes.
  useEventBroadcasts(eventId, 'arrivals', reload, undefined, () => 5 * patience());

  return {
    /** Null until they were read. */
    people:
      people?.map((person) => (starredIds.includes(person.id) ? { ...person, isStarred: true } : person)) ??
      null,
    hasFailed,
    reload,
    write({ id, name, avatarUrl }: PresentPerson) {
      // The line may have been bad when they met.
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
