import { samePerson } from '../../core/store/personal';
import { readEventPlaces } from '../../data/events/door/eventPlaces';
import { keyOf } from '../../data/kit/cacheKeys';
import { dedupe } from '../../data/kit/queryCache';
import { eventStore } from '../../eventkit/eventStore';

/** Who holds places and who waits, read once for all sections that ask at the same time. */
export const readPlaces = (eventId: string) =>
  dedupe(keyOf('places', eventId), async () => {
    const askedAt = Date.now();
    const isSame = samePerson();
    const places = await readEventPlaces(eventId);
    if (!places || !isSame()) return undefined;
    eventStore.learnMarks(eventId, { tier: places.own_tier, line: places.own_line }, askedAt);
    return places;
  });
