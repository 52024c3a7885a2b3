import { useEffect, useEffectEvent } from 'react';
import { patienceAmong } from '../data/events/eventNews';
import { useRead } from '../data/kit/useRead';
import type { Event } from '../data/records';
import { useEventNews } from '../eventkit/useEventNews';
import { readGoing } from './going';

const FACES = 7;

/** The first who are going; null while they are read. */
export function useFaces({ id, going }: Event, userId: string | null, renewStanding: () => void) {
  const { value: faces = null, reload: read } = useRead(`${id} ${userId}`, async () =>
    // Without an account one learns how many they are.
    userId ? readGoing(id, FACES) : [],
  );
  /** Some of them may be people whom the viewer follows. */
  const readGuests = () => {
    read();
    renewStanding();
  };
  const readMissing = () => {
    // Among the first few everybody is seen; in a crowd one more changes only the number.
    if (!faces || going === faces.length || Math.min(going, faces.length) >= FACES) return;
    readGuests();
  };
  const onCount = useEffectEvent(readMissing);
  const isRead = faces !== null;
  useEffect(() => onCount(), [going, isRead]);
  // Whoever books a tier here is counted before they are stored.
  useEventNews(id, 'places', readMissing);
  // One of them hides, or shows again.
  useEventNews(id, 'guests', readGuests, undefined, () => patienceAmong(going));
  return { faces, read };
}
