import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { RpcResult } from '../../records';
import { watchEventBroadcasts } from '../eventBroadcasts';
import type { EventCounts } from '../eventCounts';
import type { Moment } from '../night/moments';
import type { NowPlayingEntry } from '../night/nowPlaying';

/** Data for the top of a running event's page. */
interface EventTonight extends Pick<EventCounts, 'door' | 'came'> {
  /** Guests who checked in last, if the viewer may see their names; empty for signed-out viewers. */
  arrivals: RpcResult<'recent_arrivals'>;
  /** Null if nothing is playing. */
  playing: NowPlayingEntry | null;
  /** Sorted newest first. */
  moments: Moment[];
}

/** Period in which the page's sections share one request, long enough for slow connections. */
const SHARE_WINDOW_MS = 2000;

interface SharedRequest {
  readParts: Set<keyof EventTonight>;
  response: Promise<EventTonight | undefined>;
}
const sharedRequests = new Map<string, SharedRequest>();

function startRequest(eventId: string, key: string): SharedRequest {
  const request: SharedRequest = {
    readParts: new Set(),
    response: callRead('readEventTonight', () =>
      backendClient.rpc('event_tonight', { p_event_id: eventId }),
    ) as Promise<EventTonight | undefined>,
  };
  sharedRequests.set(key, request);
  const end = () => {
    if (sharedRequests.get(key) === request) sharedRequests.delete(key);
    return true;
  };
  // Drop the shared request as soon as the data changes, so that later callers fetch fresh data.
  const watches = (['playing', 'door', 'moments'] as const).map((kind) =>
    watchEventBroadcasts(eventId, { kind, read: end, applyUpdate: end }),
  );
  setTimeout(() => {
    end();
    for (const endWatch of watches) endWatch();
  }, SHARE_WINDOW_MS);
  return request;
}

/**
 * Returns one part of the data. Sections that load together share one request; a repeated call for the same
 * part sends a new one. Undefined if the request fails.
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
