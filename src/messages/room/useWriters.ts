import { useEffect, useRef, useState } from 'react';
import { QueryCache } from '../../data/kit/queryCache';
import { ChatManager, type ChatMessage, type RoomCard } from '../../data/messages/chatManager';
import { useBackOnline } from '../../device/network/useBackOnline';

type Known = Pick<ChatMessage, 'writer' | 'profiles'>;

/** A thousand phones hear a new voice in the same moment, and don't ask in the same moment. */
const ASK_MS = { least: 100, spread: 500 };

type Cards = Readonly<Record<string, RoomCard | undefined>>;

/**
 * Who writes in a room, as this viewer may know them: each is asked for once, several together. For who comes back they
 * are kept under `key`.
 */
export function useWriters(key: string, eventId: string, onKnown: (known: Known[]) => void) {
  const [cards, setCards] = useState<Cards>(() => QueryCache.getStale<Cards>(key) ?? {});
  useEffect(() => QueryCache.set(key, cards), [key, cards]);
  const asked = useRef(new Set<string>());
  const due = useRef<string[]>([]);
  /** Those who could not be read. */
  const missed = useRef<string[]>([]);

  const learn = (known: Known[]) => {
    setCards((now) => ({
      ...now,
      ...Object.fromEntries(known.map(({ writer, profiles }) => [writer, profiles])),
    }));
    onKnown(known);
  };

  const readDue = async () => {
    const writers = due.current;
    due.current = [];
    const known = await ChatManager.readWriters(eventId, writers);
    // Their next line asks again.
    for (const writer of writers) asked.current.delete(writer);
    if (known) learn(known);
    else missed.current.push(...writers);
  };

  const ask = (writer: string) => {
    if (cards[writer] || asked.current.has(writer)) return;
    asked.current.add(writer);
    if (!due.current.length) setTimeout(readDue, ASK_MS.least + Math.random() * ASK_MS.spread);
    due.current.push(writer);
  };
  // The live feed may have held while nothing could be read.
  useBackOnline(() => missed.current.splice(0).forEach(ask));

  return { cards, learn, ask };
}
