import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { openRowFeed } from '../../core/backend/useRowFeed';
import { dataOf } from '../kit/dataOf';
import type { Event, Profile, Row } from '../records';
import { isOnline } from './isOnline';

type Actor = Pick<Profile, 'id' | 'username' | 'avatar_url' | 'is_online' | 'last_seen'>;
type Kind = 'rsvp' | 'checkin' | 'vibe';
type ActivityEvent = Pick<
  Event,
  'id' | 'title' | 'event_date' | 'media' | 'venue_name' | 'category' | 'going'
>;

interface Deed {
  kind: Kind;
  at: string;
  expires_at?: string;
  actor: Actor | null;
  event: ActivityEvent | null;
}

export interface ActivityItem {
  /** Equal for the same deed, whenever it is read. */
  id: string;
  type: Kind;
  actor: Actor;
  event: ActivityEvent;
  timestamp: string;
}

export interface LiveNow {
  actor: Actor;
  event: ActivityEvent;
  checkedInAt: string;
}

/** Who is out at this moment, and what the others did, the latest first. */
export function crewActivity(deeds: Deed[], limit: number, now = new Date()) {
  const activity: ActivityItem[] = [];
  const liveNow: LiveNow[] = [];
  for (const { kind, at, expires_at, actor, event } of deeds) {
    if (!actor || !event) continue;
    const id = `${kind}-${actor.id}-${event.id}-${at}`;
    activity.push({ id, type: kind, actor, event, timestamp: at });
    const isThere = kind === 'checkin' && (!expires_at || new Date(expires_at) > now);
    if (isThere && isOnline(actor, now)) liveNow.push({ actor, event, checkedInAt: at });
  }
  activity.sort((a, b) => new Date(b.timestamp).getTime() - new Date(a.timestamp).getTime());
  return { liveNow, activity: activity.slice(0, limit) };
}

export const ActivityFeedManager = {
  /** Raises the backend's error. `afterId` asks for what is older than that entry. */
  fetch(recipientId: string, { limit = 50, afterId }: { limit?: number; afterId?: number | null } = {}) {
    const query = backendClient
      .from('activity_feed')
      .select(
        'id, action_type, target_id, target_type, target_title, actor_username, actor_avatar, created_at, read',
      )
      .eq('recipient_id', recipientId)
      .order('id', { ascending: false })
      .limit(limit);
    return dataOf(afterId ? query.lt('id', afterId) : query);
  },

  subscribe: (recipientId: string, onEntry: (entry: Row<'activity_feed'>) => void) =>
    openRowFeed(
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

  async markAllRead(userId: string): Promise<void> {
    await callWrite('ActivityFeedManager.markAllRead', () =>
      backendClient.rpc('mark_activity_read', { p_user_id: userId }),
    );
  },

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
      0,
    ),

  /** What the people whom the user follows do; the backend keeps back what they keep private. */
  async fetchActivity(userId: string | null | undefined, limit = 40) {
    if (!userId) return { liveNow: [], activity: [] };
    const deeds = await callRead('ActivityFeedManager.fetchActivity', () =>
      backendClient.rpc('crew_activity', { p_kinds: ['rsvp', 'checkin', 'vibe'], p_limit: limit }),
    );
    return crewActivity((deeds as unknown as Deed[] | undefined) ?? [], limit);
  },
};
