import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { storage } from '../../core/store/storage';
import { browserPush } from '../../device/browserPush';
import {
  areNotificationsAllowed,
  HAS_BACKGROUND_PUSH,
  requestPushToken,
  setUpNotifications,
  watchPushToken,
} from '../../device/push';
import { shouldInterrupt } from './notificationPriority';
import { readUnreadCounts } from './unreadCounts';

type OptionalId = string | null | undefined;

const pushOffKey = (userId: string) => `zuzez_push_off:${userId}`;

/** The last push token stored for this device. The profile may contain another device's token. */
const PUSH_TOKEN_KEY = 'zuzez_push_address';

/** The device settings blocked notifications when the token was last requested. */
let wasPushRefused = false;

async function storePushToken(userId: string, push_token: string | null) {
  if (push_token) await storage.set(PUSH_TOKEN_KEY, push_token);
  const write = () => backendClient.from('profiles').update({ push_token }).eq('id', userId).select('id');
  return callWrite('NotificationService.storePushToken', write);
}

export const NotificationService = {
  /**
   * Notifies the people concerned by an action of the signed-in user. The backend checks the action, selects
   * the recipients and writes the text; for some types the sender chooses recipients or events. Never throws:
   * a notification that fails twice is lost.
   */
  async send(type: string, subjectId: OptionalId, chosenIds?: string[]): Promise<void> {
    if (!subjectId) return;
    await callRead(
      `NotificationService.${type}`,
      () =>
        backendClient.rpc('send_notification', {
          p_type: type,
          p_subject_id: subjectId,
          p_chosen: chosenIds,
        }),
      { attempts: 2 },
    );
  },

  notifyVibe: (eventId: string) => NotificationService.send('vibe', eventId),
  notifyRsvp: (eventId: string) => NotificationService.send('rsvp', eventId),
  notifyFollow: (personId: string) => NotificationService.send('follow', personId),
  notifyProfileView: (personId: string) => NotificationService.send('profile_view', personId),
  /** Notifies the user about today's events with their RSVP, once a day. */
  sendEventDayNotifications: (userId: OptionalId) => NotificationService.send('event_day', userId),

  /** Notifies the event's followers who have enabled this type. */
  notifyNowPlaying: (nowPlayingId: string) => NotificationService.send('now_playing', nowPlayingId),

  /** Marks all notifications as read. Returns false if the write failed. */
  async markAllRead(userId: OptionalId): Promise<boolean> {
    if (!userId) return false;
    return callWrite('NotificationService.markAllRead', () =>
      backendClient.from('notifications').update({ read: true }).eq('recipient_id', userId).eq('read', false),
    );
  },

  /** Returns the number of unread notifications; undefined if the request fails. */
  async getUnreadCount(userId: OptionalId): Promise<number | undefined> {
    return userId ? (await readUnreadCounts())?.notices : 0;
  },

  async setupHandler(isBeingRead: (data: Record<string, unknown>) => boolean = () => false): Promise<void> {
    await setUpNotifications(isBeingRead).catch(() => {});
  },

  /**
   * Registers this device for push notifications unless the user disabled them here. Returns null if they
   * aren't enabled. Browsers show notifications themselves while the app is open.
   */
  async registerForPush(userId: OptionalId): Promise<string | null> {
    if (!userId) return null;
    if (await storage.get(pushOffKey(userId))) {
      // A previous user of this browser may have enabled them.
      NotificationService.disableWebPush();
      return null;
    }
    try {
      const token = await requestPushToken();
      wasPushRefused = !token;
      if (!token) return await NotificationService.registerWebPush();
      return (await storePushToken(userId, token)) ? token : null;
    } catch {
      return null;
    }
  },

  /**
   * Registers this device again if another one has replaced its token (`profileToken`), or if the device
   * settings allow notifications again.
   */
  async restorePushToken(userId: string, profileToken: string | null): Promise<void> {
    const storedToken = await storage.get(PUSH_TOKEN_KEY);
    const isElsewhere = storedToken && profileToken && storedToken !== profileToken;
    if ((wasPushRefused || isElsewhere) && (await areNotificationsAllowed().catch(() => false)))
      await NotificationService.registerForPush(userId);
  },

  /** Returns whether the user's notifications go to this device, but its settings now block them. */
  async isSilenced(profileToken: string): Promise<boolean> {
    return (
      profileToken === (await storage.get(PUSH_TOKEN_KEY)) &&
      !(await areNotificationsAllowed().catch(() => true))
    );
  },

  /** Enables push notifications. The setting survives restarts. */
  async enablePush(userId: string): Promise<string | null> {
    await storage.remove(pushOffKey(userId));
    return NotificationService.registerForPush(userId);
  },

  /**
   * Disables push notifications for this user on this device. Returns false if they may still arrive. In
   * browsers, the token of the user's phone stays unchanged.
   */
  async disablePush(userId: string): Promise<boolean> {
    if (HAS_BACKGROUND_PUSH && !(await storePushToken(userId, null))) return false;
    NotificationService.disableWebPush();
    await storage.set(pushOffKey(userId), '1');
    return true;
  },

  /** Removes this device's token on sign-out. If that fails, the next call tries again. */
  async removePushToken(): Promise<void> {
    const p_token = await storage.get(PUSH_TOKEN_KEY);
    if (!p_token) return;
    const { error } = await backendClient.rpc('drop_push_token', { p_token });
    if (!error) await storage.remove(PUSH_TOKEN_KEY);
  },

  watchTokenRefresh(userId: OptionalId): () => void {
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
    const { type } = data;
    if (!browserPush.isOn() || !shouldInterrupt(type)) return;
    try {
      browserPush.show(title || 'Dav Orozo', { body: body ?? '', tag: type ?? 'zuzez', data });
    } catch {}
  },
};
