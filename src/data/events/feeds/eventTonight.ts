import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { RpcResult } from '../../records';
import { watchEventBroadcasts } from '../eventBroadcasts';
import type { EventCounts } from '../eventCounts';
import type { Moment } from '../night/moments';
import type { NowPlayingEntry } from '../night/nowPlaying';

/** What the page of a running event shows first. */
interface EventTonight extends Pick<EventCounts, 'door' | 'came'> {
  /** Who was let in last, of those whom the viewer may know there; none for guests. */
  arrivals: RpcResult<'recent_arrivals'>;
  /** Null when nothing is on. */
  playing: NowPlayingEntry | null;
  /** The newest first. */
  moments: Moment[];
}

/** The sections of a page that opens come within this time, on a slow line too. */
const SHARE_WINDOW_MS = 2000;

interface SharedRequest {
  readParts: Set<keyof EventTonight>;
  response: Promise<EventTonight | undefined>;
}
const sharedRequests = new Map<string, SharedRequest>();

function startRequest(eventId: string, key: string): SharedRequest {
  const request: SharedRequest = {
    readParts: new Set(),
    response: callRead('readTonight', () =>
      backendClient.rpc('event_tonight', { p_event_id: eventId }),
    ) as Promise<EventTonight | undefined>,
  };
  sharedRequests.set(key, request);
  const end = () => {
    if (sharedRequests.get(key) === request) sharedRequests.delete(key);
    return true;
  };
  // Whoever comes after a change has not heard of it.
  const watches = (['playing', 'door', 'moments'] as const).map((kind) =>
    watchEventBroadcasts(eventId, { kind, read: end, take: end }),
  );
  setTimeout(() => {
    end();
    for (const endWatch of watches) endWatch();
  }, SHARE_WINDOW_MS);
  return request;
}

/**
 * One part of it. The sections of a page that opens ask at about the same time, and share one answer; whoever asks
 * again has it read anew. Undefined when it could not be read.
 */
export async function readEventTonight<K extends keyof EventTonight>(
  eventId: string,
  userId: string | null,
  part: K,
): Promise<EventTonight[K] | undefined> {
  const key = `${eventId} ${userId}`;
  const last = sharedRequests.get(key);
  const { readParts, response } = last && !last.readParts.has(part) ? last : startRequest(eventId, key);
  readParts.add(part);
  return (await response)?.[part];
}
