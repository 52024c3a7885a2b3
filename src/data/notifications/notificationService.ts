import { backendClient } from '../../core/backend/backendClient';
import { readWithRetry, writeWithRetry } from '../../core/backend/requests';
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

/** The address under which this phone was stored last; the profile may hold another phone's by now. */
const PUSH_TOKEN_KEY = 'zuzez_push_address';

/** The phone was asked for its address, and its settings showed no notices then. */
let wasPushRefused = false;

async function storePushToken(userId: string, push_token: string | null) {
  if (push_token) await storage.set(PUSH_TOKEN_KEY, push_token);
  const write = () => backendClient.from('profiles').update({ push_token }).eq('id', userId).select('id');
  return writeWithRetry('NotificationService.pushToken', write);
}

export const NotificationService = {
  /**
   * Tells whom it concerns what the signed-in user did. The backend knows each kind: it checks the deed, finds the people
   * and writes the words. Some kinds let the sender pick people or events. Never raises: a notice that twice cannot
   * be delivered is lost, and one that was delivered already isn't repeated.
   */
  async send(type: string, subjectId: OptionalId, chosenIds?: string[]): Promise<void> {
    if (!subjectId) return;
    await readWithRetry(`NotificationService.${type}`, () =>
      backendClient.rpc('send_notification', {
        p_type: type,
        p_subject_id: subjectId,
        p_chosen: chosenIds,
      }),
    );
  },

  notifyVibe: (eventId: string) => NotificationService.send('vibe', eventId),
  notifyRsvp: (eventId: string) => NotificationService.send('rsvp', eventId),
  notifyFollow: (personId: string) => NotificationService.send('follow', personId),
  notifyProfileView: (personId: string) => NotificationService.send('profile_view', personId),
  /** Today's events that the user goes to or may go to, once a day. */
  sendEventDayNotifications: (userId: OptionalId) => NotificationService.send('event_day', userId),

  /** To everybody who follows the event and wants this kind. */
  notifyNowPlaying: (nowPlayingId: string) => NotificationService.send('now_playing', nowPlayingId),

  /** False when they are still unread. */
  async markAllRead(userId: OptionalId): Promise<boolean> {
    if (!userId) return false;
    return writeWithRetry('NotificationService.markAllRead', () =>
      backendClient.from('notifications').update({ read: true }).eq('recipient_id', userId).eq('read', false),
    );
  },

  /** Undefined when they could not be counted. */
  async getUnreadCount(userId: OptionalId): Promise<number | undefined> {
    return userId ? (await readUnreadCounts())?.notices : 0;
  },

  async setupHandler(isBeingRead: (data: Record<string, unknown>) => boolean = () => false): Promise<void> {
    await setUpNotifications(isBeingRead).catch(() => {});
  },

  /**
   * Has notices sent to this device, unless the user switched them off here; null when they are not.
   * A browser shows them itself while the app is open.
   */
  async registerForPush(userId: OptionalId): Promise<string | null> {
    if (!userId) return null;
    if (await storage.get(pushOffKey(userId))) {
      // Whoever used this browser before may have had them on.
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
   * Of two phones the one that was looked at last rings, and so does one whose settings allow it only now. The address is
   * where the user's notices go so far.
   */
  async ringHere(userId: string, address: string | null): Promise<void> {
    const storedToken = await storage.get(PUSH_TOKEN_KEY);
    const isElsewhere = storedToken && address && storedToken !== address;
    if ((wasPushRefused || isElsewhere) && (await areNotificationsAllowed().catch(() => false)))
      await NotificationService.registerForPush(userId);
  },

  /** Whether the user's notices go to this phone, and its settings show none any more: it was allowed to ring once. */
  async isSilenced(address: string): Promise<boolean> {
    return (
      address === (await storage.get(PUSH_TOKEN_KEY)) && !(await areNotificationsAllowed().catch(() => true))
    );
  },

  /** The user's own switch: it holds over restarts. */
  async enablePush(userId: string): Promise<string | null> {
    await storage.remove(pushOffKey(userId));
    return NotificationService.registerForPush(userId);
  },

  /** False when notices would still arrive. A browser is silent by itself, and leaves the person's phone as it is. */
  async disablePush(userId: string): Promise<boolean> {
    if (HAS_BACKGROUND_PUSH && !(await storePushToken(userId, null))) return false;
    NotificationService.disableWebPush();
    await storage.set(pushOffKey(userId), '1');
    return true;
  },

  /** This phone no longer rings for the user who signs out of it; others go on. Asked again until it was heard. */
  async leavePhone(): Promise<void> {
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
