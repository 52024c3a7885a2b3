import { backendClient } from '../../core/backend/backendClient';
import { callRead, writeWithRetry } from '../../core/backend/requests';
import { hasRow } from '../kit/hasRow';

type OptionalId = string | null | undefined;

/** Has a person told of the stops of a tour; false when that was not stored. */
export async function followSeries(
  seriesId: OptionalId,
  userId: OptionalId,
  notifyBeforeHours = 24,
): Promise<boolean> {
  if (!seriesId || !userId) return false;
  return writeWithRetry('followSeries', () =>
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
  await writeWithRetry('unfollowSeries', () =>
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

/** For the tour's creator; everybody else sees the own row. */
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
    [],
  );
}
