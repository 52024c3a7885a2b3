import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import type { Json } from '../../core/backend/schema';
import { storage } from '../../core/store/storage';
import { utcDay } from '../../core/time/time';
import { browserPush } from '../../device/browserPush';
import { readPushToken, setUpNotices, watchPushToken } from '../../device/push';
import { shouldInterrupt } from './notificationPriority';

export interface Notice {
  type: string;
  title: string;
  body?: string;
  data?: Record<string, unknown>;
  /** The sender; the backend takes whoever is signed in. Without one only notices to oneself go out. */
  actorId?: string | null;
  eventId?: string | null;
}

type Id = string | null | undefined;
type Score = number | string;

const WINDOW_MS = 60_000;
const MAX_PER_WINDOW = 10;
const sendCounts = new Map<string, { count: number; windowStart: number }>();

const pushOffKey = (userId: string) => `zuzez_push_off:${userId}`;

const storePushToken = (userId: string, push_token: string | null) =>
  callWrite('NotificationService.pushToken', () =>
    backendClient.from('profiles').update({ push_token }).eq('id', userId).select('id'),
  );

/** The team's news to everybody who follows the event and wants this kind. */
async function tellFollowers(p_event_id: string, p_kind: string, p_title: string, p_body: string) {
  await callRead(`NotificationService.${p_kind}`, () =>
    backendClient.rpc('notify_event_followers', { p_event_id, p_kind, p_title, p_body }),
  );
}

const scoreLine = (home: string, homeScore: Score, awayScore: Score, away: string) =>
  `${home} ${homeScore} – ${awayScore} ${away}`;

const fixtureTime = (time: string | Date) =>
  new Date(time).toLocaleString('en-ZA', {
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });

export const NotificationService = {
  /** Never raises: a notice that cannot be delivered is lost. */
  async send(recipientId: Id, notice: Notice): Promise<void> {
    if (!recipientId || NotificationService._isRateLimited(recipientId)) return;
    const { type, title, body = '', data = {}, actorId = null, eventId = null } = notice;
    await callRead('NotificationService.send', () =>
      backendClient.rpc('send_notification', {
        p_recipient_id: recipientId,
        p_type: type,
        p_title: title,
        p_body: body,
        p_data: data as Json,
        p_event_id: eventId ?? undefined,
        p_with_actor: actorId !== null,
      }),
    );
  },

  /** Counts the notice, unless the person got too many from here within a minute. */
  _isRateLimited(recipientId: string, now = Date.now()): boolean {
    const sent = sendCounts.get(recipientId) ?? { count: 0, windowStart: now };
    if (now - sent.windowStart > WINDOW_MS) {
      sendCounts.set(recipientId, { count: 1, windowStart: now });
      return false;
    }
    if (sent.count >= MAX_PER_WINDOW) return true;
    sendCounts.set(recipientId, { ...sent, count: sent.count + 1 });
    return false;
  },

  notifyVibe: (recipientId: Id, actorId: string, actorName: string, eventId: string, body: string) =>
    NotificationService.send(recipientId, {
      type: 'vibe',
      title: `${actorName} vibed with your event`,
      body,
      actorId,
      eventId,
    }),

  notifyRsvp: (recipientId: Id, actorId: string, actorName: string, eventId: string, body: string) =>
    NotificationService.send(recipientId, {
      type: 'rsvp',
      title: `${actorName} RSVP'd to your event`,
      body,
      actorId,
      eventId,
    }),

  notifyFollow: (recipientId: Id, actorId: string, actorName: string) =>
    NotificationService.send(recipientId, {
      type: 'follow',
      title: `${actorName} started following you`,
      body: 'Tap to view their profile',
      actorId,
    }),

  notifyEcho: (recipientId: Id, actorId: string, actorName: string, eventId: string, text?: string | null) =>
    NotificationService.send(recipientId, {
      type: 'echo',
      title: `${actorName} echoed your event`,
      body: [...(text ?? '')].slice(0, 80).join(''),
      actorId,
      eventId,
    }),

  notifyProfileView: (recipientId: Id, viewerId: string, username: string, avatarUrl?: string | null) =>
    NotificationService.send(recipientId, {
      type: 'profile_view',
      title: `${username} viewed your profile`,
      body: 'Tap to see who visited',
      data: { viewer_id: viewerId, viewer_username: username, viewer_avatar: avatarUrl ?? null },
      actorId: viewerId,
    }),

  /** Reminds the user of today's events, once a day and event. */
  async sendEventDayNotifications(userId: Id, now = new Date()): Promise<void> {
    if (!userId) return;
    const answers = await callRead('NotificationService.eventDay', () =>
      backendClient
        .from('event_rsvps')
        .select('events!inner(id, title)')
        .eq('user_id', userId)
        .in('status', ['going', 'maybe'])
        .eq('events.event_date', utcDay(now))
        .neq('events.status', 'cancelled')
        .is('events.deleted_at', null),
    );
    for (const { events: event } of answers ?? [])
      await NotificationService.send(userId, {
        type: 'event_day',
        title: "🎉 Today's the day!",
        body: `${event.title} is happening today. Check in when you arrive!`,
        eventId: event.id,
      });
  },

  notifyNowPlaying: (eventId: string, artist: string, songTitle?: string | null) =>
    tellFollowers(
      eventId,
      'now_playing',
      '🎵 Now Playing',
      songTitle ? `${artist} — ${songTitle}` : `${artist} is on stage`,
    ),

  notifyLineupChange: (eventId: string, body: string) =>
    tellFollowers(eventId, 'lineup_change', '📋 Lineup Update', body),

  notifySessionStarting: (eventId: string, title: string, room?: string | null) =>
    tellFollowers(eventId, 'session_starting', '🎤 Starting Now', room ? `${title} — ${room}` : title),

  notifyGoal: (
    eventId: string,
    home: string,
    away: string,
    goal: string,
    homeScore: Score,
    awayScore: Score,
  ) => tellFollowers(eventId, 'sport_goal', `⚽ GOAL! ${goal}`, scoreLine(home, homeScore, awayScore, away)),

  notifyMatchResult(
    eventId: string,
    home: string,
    away: string,
    homeScore: Score,
    awayScore: Score,
    result?: string | null,
  ) {
    const winner = result === 'home_win' ? home : result === 'away_win' ? away : null;
    return tellFollowers(
      eventId,
      'sport_result',
      `🏁 Full Time: ${winner ? `${winner} win` : 'Draw'}`,
      scoreLine(home, homeScore, awayScore, away),
    );
  },

  notifyFixtureScheduled: (eventId: string, home: string, away: string, time?: string | Date | null) =>
    tellFollowers(
      eventId,
      'sport_fixture',
      `📅 Fixture: ${home} vs ${away}`,
      time ? `Scheduled for ${fixtureTime(time)}` : 'New fixture added',
    ),

  async markAllRead(userId: Id): Promise<void> {
    if (!userId) return;
    await callWrite('NotificationService.markAllRead', () =>
      backendClient.from('notifications').update({ read: true }).eq('recipient_id', userId).eq('read', false),
    );
  },

  async getUnreadCount(userId: Id): Promise<number> {
    if (!userId) return 0;
    return callRead(
      'NotificationService.getUnreadCount',
      async () => {
        const { count, error } = await backendClient
          .from('notifications')
          .select('id', { count: 'exact', head: true })
          .eq('recipient_id', userId)
          .eq('read', false);
        if (error) throw error;
        return count ?? 0;
      },
      0,
    );
  },

  async setupHandler(): Promise<void> {
    await setUpNotices().catch(() => {});
  },

  /**
   * Has notices sent to this device, unless the user switched them off here; null when they are not.
   * A browser shows them itself while the app is open.
   */
  async registerForPush(userId: Id): Promise<string | null> {
    if (!userId || (await storage.get(pushOffKey(userId)))) return null;
    try {
      const token = await readPushToken();
      if (!token) return await NotificationService.registerWebPush();
      return (await storePushToken(userId, token)) ? token : null;
    } catch {
      return null;
    }
  },

  /** The user's own switch: it holds over restarts. */
  async enablePush(userId: string): Promise<string | null> {
    await storage.remove(pushOffKey(userId));
    return NotificationService.registerForPush(userId);
  },

  /** False when notices would still arrive. */
  async disablePush(userId: string): Promise<boolean> {
    if (!(await storePushToken(userId, null))) return false;
    NotificationService.disableWebPush();
    await storage.set(pushOffKey(userId), '1');
    return true;
  },

  watchTokenRefresh(userId: Id): () => void {
    if (!userId) return () => {};
    return watchPushToken(async (token) => {
      if (!(await storage.get(pushOffKey(userId)))) await storePushToken(userId, token);
    });
  },

  async registerWebPush(): Promise<'web-push-on' | null> {
    return (await browserPush.turnOn().catch(() => false)) ? 'web-push-on' : null;
  },
  isWebPushEnabled: () => browserPush.isOn(),
  disableWebPush: () => browserPush.turnOff(),

  showBrowserNotification(title?: string | null, body?: string | null, data: Record<string, any> = {}) {
    if (!browserPush.isOn() || !shouldInterrupt(data?.type)) return;
    try {
      browserPush.show(title || 'Dav Orozo', { body: body ?? '', tag: data?.type ?? 'zuzez', data });
    } catch {}
  },
};
