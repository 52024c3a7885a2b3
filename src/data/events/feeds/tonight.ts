import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { Answer } from '../../records';
import type { EventCounts } from '../eventCounts';
import { watchEventNews } from '../eventNews';
import type { Moment } from '../night/moments';
import type { NowPlayingEntry } from '../night/nowPlaying';

/** What the page of a running event shows first. */
interface Tonight extends Pick<EventCounts, 'door' | 'came'> {
  /** Who was let in last, of those whom the viewer may know there; none for guests. */
  arrivals: Answer<'recent_arrivals'>;
  /** Null when nothing is on. */
  playing: NowPlayingEntry | null;
  /** The newest first. */
  moments: Moment[];
}

/** The sections of a page that opens come within this time, on a slow line too. */
const SHARED_MS = 2000;

interface Shared {
  taken: Set<keyof Tonight>;
  answer: Promise<Tonight | undefined>;
}
const shared = new Map<string, Shared>();

function ask(eventId: string, key: string): Shared {
  const asked: Shared = {
    taken: new Set(),
    answer: callRead('readTonight', () =>
      backendClient.rpc('event_tonight', { p_event_id: eventId }),
    ) as Promise<Tonight | undefined>,
  };
  shared.set(key, asked);
  const end = () => {
    if (shared.get(key) === asked) shared.delete(key);
    return true;
  };
  // Whoever comes after a change has not heard of it.
  const watches = (['playing', 'door', 'moments'] as const).map((kind) =>
    watchEventNews(eventId, { kind, read: end, take: end }),
  );
  setTimeout(() => {
    end();
    for (const endWatch of watches) endWatch();
  }, SHARED_MS);
  return asked;
}

/**
 * One part of it. The sections of a page that opens ask at about the same time, and share one answer; whoever asks
 * again has it read anew. Undefined when it could not be read.
 */
export async function readTonight<K extends keyof Tonight>(
  eventId: string,
  userId: string | null,
  part: K,
): Promise<Tonight[K] | undefined> {
  const key = `${eventId} ${userId}`;
  const last = shared.get(key);
  const { taken, answer } = last && !last.taken.has(part) ? last : ask(eventId, key);
  taken.add(part);
  return (await answer)?.[part];
}
