import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { hasRow } from '../kit/hasRow';

type OptionalId = string | null | undefined;

/** Subscribes the user to reminders of a tour's stops. Returns false if that wasn't stored. */
export async function followSeries(
  seriesId: OptionalId,
  userId: OptionalId,
  notifyBeforeHours = 24,
): Promise<boolean> {
  if (!seriesId || !userId) return false;
  return callWrite('followSeries', () =>
    backendClient
      .from('event_series_followers')
      .upsert(
        { series_id: seriesId, user_id: userId, notify_before_hours: notifyBeforeHours },
        { onConflict: 'series_id,user_id' },
      ),
  );
}

export async function unfollowSeries(seriesId: OptionalId, userId: OptionalId): Promise<void> {
  if (!seriesId || !userId) return;
  await callWrite('unfollowSeries', () =>
    backendClient.from('event_series_followers').delete().match({ series_id: seriesId, user_id: userId }),
  );
}

export async function isFollowingSeries(
  seriesId: OptionalId,
  userId: OptionalId,
): Promise<boolean | undefined> {
  if (!seriesId || !userId) return false;
  return hasRow('isFollowingSeries', 'event_series_followers', { series_id: seriesId, user_id: userId });
}

/** Returns all followers to the tour's creator; others only get their own row. */
export async function getSeriesFollowers(seriesId: OptionalId) {
  if (!seriesId) return [];
  return callRead(
    'getSeriesFollowers',
    () =>
      backendClient
        .from('event_series_followers')
        .select('user_id, notify_before_hours, profiles(username, avatar_url)')
        .eq('series_id', seriesId)
        .limit(1000),
    { fallback: [] },
  );
}
