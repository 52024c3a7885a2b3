import { backendClient } from '../../../core/backend/backendClient';
import { report } from '../../../core/backend/report';
import { callRead, callStore, refusalText } from '../../../core/backend/requests';
import { SecurityService } from '../../../core/backend/security';
import type { LatLon } from '../../../core/geo';
import { storage } from '../../../core/store/storage';
import { withSoftTimeout } from '../../../core/withTimeout';
import { queryKey } from '../../kit/cacheKeys';
import { hasRow } from '../../kit/hasRow';
import { invalidate } from '../../kit/invalidate';
import { cachedRead } from '../../kit/queryCache';
import { BlockManager } from '../../people/blockManager';
import type { Profile } from '../../records';
import {
  type Coords,
  checkinKey,
  enqueueCheckin,
  markCheckinUnconfirmed,
  type PendingCheckin,
  readCheckinQueue,
  readPendingCheckins,
  removeCheckin,
  type TouchDownOptions,
  unconfirmedCheckins,
} from './checkinQueue';
import { CheckinSync, insertTouchDown, isRetryableError } from './checkinSync';
import { rewardTouchDown } from './touchDownReward';

/** Another user who attended the same events. */
export interface CrossedPathEntry
  extends Pick<
    Profile,
    | 'id'
    | 'username'
    | 'display_name'
    | 'avatar_url'
    | 'vibe_score'
    | 'is_online'
    | 'last_seen'
    | 'is_verified'
  > {
  identity_mode: string;
  /** Number of shared events. */
  crossings: number;
  venues: string[];
  lastCrossedAt: string | null;
  /** Positions of the shared events. */
  spots: LatLon[];
}

async function store(touchDown: PendingCheckin): Promise<boolean> {
  const { eventId, userId } = touchDown;
  // Queue before sending: users often close the app right after the tap.
  await enqueueCheckin(storage, touchDown);
  // Send queued check-ins for other events first. Without them, the backend still has the user at this event
  // and ignores the new Touch Down.
  const wasElsewhere = async () =>
    (await readCheckinQueue(storage)).some((entry) => entry.userId === userId && entry.eventId !== eventId);
  if (await wasElsewhere()) await withSoftTimeout(CheckinSync.drain());
  const { error } = await callStore('CheckInManager.touchDown', () => insertTouchDown(touchDown));
  if (isRetryableError(error)) markCheckinUnconfirmed(touchDown);
  // While check-ins for other events are still queued, keep this one too, so that the order is preserved.
  else if (error || !(await wasElsewhere())) await removeCheckin(storage, eventId, userId);
  if (error) {
    report('CheckIn.touchDown', error, { code: error.code });
    if (refusalText(error)) throw error;
    return false;
  }
  await rewardTouchDown(eventId, userId);
  invalidate('touchDown', { eventId, userId });
  return true;
}

async function remove(eventId: string, userId: string): Promise<boolean> {
  unconfirmedCheckins.delete(checkinKey(eventId, userId));
  // A Touch Down without a response may have been stored, so its row is deleted in any case.
  if (!(await enqueueCheckin(storage, { eventId, userId, isTakenBack: true }))) throw new Error('not queued');
  const isWaiting = async () => (await readPendingCheckins(userId)).get(eventId) === false;
  // A run that has already started doesn't include this entry, so a second run may be needed.
  for (let run = 0; run < 2 && (await isWaiting()); run++) await withSoftTimeout(CheckinSync.drain());
  return !(await isWaiting());
}

export const CheckInManager = {
  /** Records that the user is at the event; the caller checks the location. Throws if the backend refuses. */
  touchDown: (
    eventId: string,
    userId: string,
    coords: Coords = {},
    { expiresAt, identityMode }: TouchDownOptions = {},
  ): Promise<boolean> =>
    SecurityService.once(`touchdown_${eventId}_${userId}`, true, 5000, () =>
      store({ eventId, userId, coords, expiresAt, identityMode, queuedAt: Date.now() }),
    ),

  /**
   * Returns whether the user has touched down, including queued Touch Downs; undefined if the request fails.
   */
  async hasCheckedIn(eventId: string, userId: string | null | undefined): Promise<boolean | undefined> {
    if (!userId) return false;
    const pair = { event_id: eventId, user_id: userId };
    const pendingState = (await readPendingCheckins(userId)).get(eventId);
    return pendingState ?? hasRow('CheckInManager.hasCheckedIn', 'live_checkins', pair);
  },

  /** Removes the user from the event. Returns false while the removal is still queued. */
  undoTouchDown: (eventId: string, userId: string): Promise<boolean> =>
    SecurityService.once(`touchdown_${eventId}_${userId}`, false, 5000, () => remove(eventId, userId)),

  /** Returns the newest 50 attendees that the viewer may see. */
  async getLiveAttendees(eventId: string) {
    const rows = await cachedRead(
      queryKey('attendees', eventId),
      () =>
        callRead('CheckInManager.getLiveAttendees', () =>
          backendClient
            .rpc('event_presence', { p_event_id: eventId })
            .select('user_id, checked_in_at, profiles')
            .limit(50),
        ),
      30_000,
    );
    return rows ?? [];
  },

  /**
   * Returns people met at events: most shared events first, then the latest encounter; undefined if the
   * request fails. The backend omits people in ghost mode.
   */
  async getCrossedPaths(
    userId: string | null | undefined,
    { limit = 50 } = {},
  ): Promise<CrossedPathEntry[] | undefined> {
    if (!userId) return [];
    const [blockedIds, rows] = await Promise.all([
      BlockManager.getBlockedIds(userId),
      callRead('CheckInManager.getCrossedPaths', () =>
        backendClient.rpc('get_crossed_paths', { p_user_id: userId, p_limit: limit }),
      ),
    ]);
    return rows
      ?.filter(({ user_id, identity_mode }) => identity_mode !== 'ghost' && !blockedIds.includes(user_id))
      .map(({ user_id, crossings, venues, last_crossed_at, spots, ...person }) => ({
        ...person,
        id: user_id,
        crossings: Number(crossings) || 0,
        venues: (venues ?? []).filter(Boolean),
        lastCrossedAt: last_crossed_at,
        spots: (spots ?? []) as unknown as LatLon[],
      }));
  },
};
