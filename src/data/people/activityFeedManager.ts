import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type RowSubscription, watchRowChanges } from '../../core/backend/useRowChanges';
import { dataOrThrow } from '../kit/dataOrThrow';
import type { Event, Profile, Row } from '../records';
import { markAllRead } from './markAllRead';

type ActivityActor = Pick<Profile, 'id' | 'username' | 'avatar_url' | 'is_online' | 'last_seen'>;
type ActivityType = 'rsvp' | 'checkin' | 'vibe';
type ActivityEvent = Pick<
  Event,
  'id' | 'title' | 'event_date' | 'media' | 'venue_name' | 'category' | 'going'
>;

/** An action of a followed person, as the backend returns it. */
export interface CrewAction {
  kind: ActivityType;
  at: string;
  expires_at?: string;
  actor: ActivityActor | null;
  event: ActivityEvent | null;
}

export interface ActivityItem {
  /** Stable ID, equal for the same action in every response. */
  id: string;
  type: ActivityType;
  actor: ActivityActor;
  event: ActivityEvent;
  timestamp: string;
}

export interface LiveNowItem {
  actor: ActivityActor;
  event: ActivityEvent;
  checkedInAt: string;
}

const HOUR_MS = 3_600_000;

const COLUMNS =
  'id, action_type, target_id, target_type, target_title, actor_username, actor_avatar, created_at, read';
/** Uses the event's current title instead of the recorded one. */
const COLUMNS_WITH_CURRENT_TITLE = COLUMNS.replace(
  'target_title',
  'target_title:present_title',
) as typeof COLUMNS;

/** Returns whether a Touch Down is still active, by the same rule as the event's `here_count`. */
function isStillThere({ at, expires_at }: CrewAction, now: Date) {
  const since = Date.parse(at);
  return (
    Math.min(expires_at ? Date.parse(expires_at) : since + 3 * HOUR_MS, since + 6 * HOUR_MS) > now.getTime()
  );
}

/** Returns the people who are out now, each once, and the latest actions. */
export function summarizeCrewActivity(actions: CrewAction[], limit: number, now: Date) {
  const activity: ActivityItem[] = [];
  const liveNow = new Map<string, LiveNowItem>();
  const latestFirst = [...actions].sort((a, b) => Date.parse(b.at) - Date.parse(a.at));
  for (const action of latestFirst) {
    const { kind, at, actor, event } = action;
    if (!actor || !event) continue;
    activity.push({ id: `${kind}-${actor.id}-${event.id}-${at}`, type: kind, actor, event, timestamp: at });
    if (kind === 'checkin' && isStillThere(action, now) && !liveNow.has(actor.id))
      liveNow.set(actor.id, { actor, event, checkedInAt: at });
  }
  return { liveNow: [...liveNow.values()], activity: activity.slice(0, limit) };
}

export const ActivityFeedManager = {
  /** Returns entries older than `afterId`, newest first. Throws backend errors. */
  fetch(recipientId: string, { limit = 50, afterId }: { limit?: number; afterId?: number | null } = {}) {
    const query = backendClient
      .from('activity_feed')
      .select(COLUMNS_WITH_CURRENT_TITLE)
      .eq('recipient_id', recipientId)
      .order('id', { ascending: false })
      .limit(limit);
    return dataOrThrow(afterId ? query.lt('id', afterId) : query);
  },

  subscribe: (recipientId: string, onEntry: (entry: Row<'activity_feed'>) => void) =>
    watchRowChanges(
      `activity_feed:${recipientId}`,
      [
        {
          table: 'activity_feed',
          event: 'INSERT',
          filter: `recipient_id=eq.${recipientId}`,
          onRow: (change) => onEntry(change.new as Row<'activity_feed'>),
        },
      ],
      { resubscribe: true },
    ),

  markAllRead,

  unreadCount: (recipientId: string) =>
    callRead(
      'ActivityFeedManager.unreadCount',
      async () => {
        const { count, error } = await backendClient
          .from('activity_feed')
          .select('id', { count: 'exact', head: true })
          .match({ recipient_id: recipientId, read: false });
        if (error) throw error;
        return count ?? 0;
      },
      { fallback: 0 },
    ),

  /**
   * Returns the actions of followed people, as input for `summarizeCrewActivity`; undefined if the request
   * fails. The backend omits private ones.
   */
  async fetchActivity(
    userId: string | null | undefined,
    { limit = 40, since }: { limit?: number; since?: string } = {},
  ): Promise<CrewAction[] | undefined> {
    if (!userId) return [];
    const actions = await callRead('ActivityFeedManager.fetchActivity', () =>
      backendClient.rpc('crew_activity', {
        p_since: since,
        p_kinds: ['rsvp', 'checkin', 'vibe'],
        p_limit: limit,
      }),
    );
    return actions as unknown as CrewAction[] | undefined;
  },

  /**
   * Calls `onActivity` when a friend RSVPs "going" or touches down. RLS hides the rows of other followed
   * people, which appear with the next read.
   * A deleted Touch Down has no user ID, so everything is reloaded.
   */
  watchActivity: (userId: string, onActivity: (personId: string, at: string) => void, reload: () => void) =>
    watchRowChanges(
      `crew_feed_rt_${userId}`,
      [
        ...(['event_rsvps', 'live_checkins'] as const).map(
          (table): RowSubscription => ({
            table,
            event: 'INSERT',
            onRow({ new: row }) {
              const { user_id, status, checked_in_at, created_at } = row as Partial<
                Row<'event_rsvps' & 'live_checkins'>
              >;
              if (user_id && (status ?? 'going') === 'going')
                onActivity(user_id, checked_in_at ?? created_at);
            },
          }),
        ),
        { table: 'live_checkins', event: 'DELETE' },
        // Another user may have blocked this one.
        { table: 'own_removals', filter: `user_id=eq.${userId}` },
      ],
      { reload, resubscribe: true, isStrict: true },
    ),
};
