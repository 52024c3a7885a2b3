import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { createKeyed, useKeyed } from '../../core/store/keyed';
import { forgetWithPerson, samePerson } from '../../core/store/personal';
import { tell } from '../../core/tell';
import { patienceAmong } from '../../data/events/eventNews';
import { giveStar, openRoom, type Present, readPresence } from '../../data/events/night/presence';
import { useReload } from '../../data/kit/useReload';
import type { Event } from '../../data/records';
import { haptics } from '../../device/haptics';
import { useBackOnline } from '../../device/network/useBackOnline';
import { useEventNews } from '../../eventkit/useEventNews';
import { openConversation } from '../../shell/doors';

/** By event and viewer: a card that comes back into view stands at its height at once. */
const known = createKeyed<Present[] | null>(null);
forgetWithPerson(known.clear);

/** Both hear of it, whoever gave the second star. */
function meet(userId: string, before: Present[], now: Present[]) {
  const isNew = ({ id, isMatch }: Present) => isMatch && !before.some((one) => one.id === id && one.isMatch);
  for (const person of now.filter(isNew)) {
    void openRoom(userId, person.id);
    haptics.success();
    tell('💬 Mutual match! A chat room is open for 48h', 'success');
  }
}

/** Who is at an event now, and the stars that the viewer gives them. */
export function usePresent({ id: eventId }: Event, userId: string | null, isHere: boolean) {
  const key = `${eventId} ${userId}`;
  const people = useKeyed(known, key);
  const [isReading, setReading] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [given, setGiven] = useState<readonly string[]>([]);
  const startRead = useLatest();
  const change = useOptimistic();

  const read = async () => {
    // To guests the event's own number says how many are there.
    if (!userId) return;
    const isLatest = startRead();
    const isSame = samePerson();
    setReading(true);
    const now = await readPresence(eventId);
    if (!isLatest() || !isSame()) return;
    setReading(false);
    setFailed(!now);
    if (!now) return;
    const before = known.get(key);
    known.set(key, now);
    if (userId && before) meet(userId, before, now);
    return now;
  };
  const onSubject = useEffectEvent(read);
  useEffect(() => void onSubject(), [key]);
  useBackOnline(() => {
    if (hasFailed) void read();
  });
  const reload = useReload(isReading, () => void read());
  // A Touch Down opens the whole list; taking it back leaves friends only.
  const isStale = !!people && isHere !== people.some(({ id }) => id === userId);
  useEffect(() => void (isStale && onSubject()), [isStale]);
  const patience = () => patienceAmong(people?.length ?? 0);
  useEventNews(eventId, 'presence', reload, undefined, patience);
  // The number of those who are there is told at once, whoever comes.
  useEventNews(eventId, 'arrivals', reload, undefined, () => 5 * patience());

  return {
    /** Null until they were read. */
    people: people?.map((one) => (given.includes(one.id) ? { ...one, isStarred: true } : one)) ?? null,
    hasFailed,
    reload,
    write({ id, name, avatarUrl }: Present) {
      // The line may have been bad when they met.
      if (userId) void openRoom(userId, id);
      openConversation({ id, username: name ?? '', avatar_url: avatarUrl });
    },
    async star({ id, isStarred }: Present) {
      if (!userId || isStarred || given.includes(id)) return;
      haptics.medium();
      const isStored = await change({
        key: id,
        apply: () => setGiven((all) => [...all, id]),
        write: () => giveStar(userId, id, eventId),
        undo: () => setGiven((all) => all.filter((one) => one !== id)),
        message: 'Could not star — try again',
      });
      if (!isStored) return;
      const isMatch = (await read())?.some((one) => one.id === id && one.isMatch);
      if (!isMatch) tell('Star sent!', 'vibe');
    },
  };
}
