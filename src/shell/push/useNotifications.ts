import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';
import { showToast } from '../../core/toast';
import { CheckinSync } from '../../data/events/door/checkinSync';
import { invalidate } from '../../data/kit/invalidate';
import { NotificationService } from '../../data/notifications/notificationService';
import { notificationTypeOf } from '../../data/notifications/notificationTypes';
import { ownNotifications } from '../../data/notifications/ownNotifications';
import type { Notification } from '../../data/records';
import { onReconnect } from '../../device/network/connection';
import { HAS_BACKGROUND_PUSH } from '../../device/push';
import { SoundFX } from '../../device/soundFx';
import { useAuth } from '../session/useAuth';
import {
  isViewingChats,
  isViewingConversation,
  isViewingEvent,
  isViewingTab,
  watchVisibleScreen,
} from '../visibleScreen';
import {
  type NotificationData,
  notificationSoundOf,
  toastOptionsOf,
  toastTextOf,
} from './notificationContent';
import { type NotificationResponseOptions, useNotificationResponses } from './useNotificationResponses';

/** Delay of the reminder of today's events, until startup has finished. */
const REMINDER_DELAY_MS = 6000;

/** Returns whether the visible screen already shows the notification's content. */
function isShownOnScreen({ type = '', actor_id = null, event_id = null, data }: Partial<Notification>) {
  if (type === 'message') return isViewingChats() || isViewingConversation(actor_id);
  const { shownBy } = notificationTypeOf(type);
  // The page of a suspended event shows nothing.
  if (shownBy === 'event page')
    return !(data as NotificationData | null)?.is_page_closed && isViewingEvent(event_id);
  return shownBy === 'own action';
}

/** Returns whether the notification is a message in the open conversation, which shows it itself. */
const isInOpenConversation = ({ type, sender_id }: NotificationData) =>
  type === 'message' && typeof sender_id === 'string' && isViewingConversation(sender_id);

/** Invalidates the lists that the notification affects. */
function invalidateLists({ type = '', data }: Partial<Notification>, userId: string | null) {
  if (notificationTypeOf(type).isAboutJob) invalidate('booking', { providerId: userId });
  if (!userId) return;
  if ((data as NotificationData | null)?.kind === 'club_invite') invalidate('clubInvitation', { userId });
  else if (type === 'follow') invalidate('profile', { userId });
  else if (type === 'gift') invalidate('balances', { userId });
}

interface NotificationOptions extends NotificationResponseOptions {
  /** True while the feed is the current tab. */
  isFeedShown: boolean;
}

/** Handles all notifications. Called once, by the navigator. */
export function useNotifications({ isFeedShown, ...options }: NotificationOptions) {
  useNotificationResponses(options);
  const { user, profile, loading } = useAuth();
  const userId = user?.id ?? null;

  useEffect(() => void NotificationService.setupHandler(isInOpenConversation), []);

  // After an offline sign-out, this phone would keep receiving the notifications of the last user.
  const isSignedOut = !userId && !loading;
  useEffect(() => {
    if (!isSignedOut) return;
    const leave = () => void NotificationService.removePushToken().catch(() => {});
    leave();
    return onReconnect(leave);
  }, [isSignedOut]);

  useEffect(() => {
    if (!userId) return;
    void SoundFX.init();
    void NotificationService.registerForPush(userId);
    const reminderTimer = setTimeout(
      () => void NotificationService.sendEventDayNotifications(userId),
      REMINDER_DELAY_MS,
    );
    CheckinSync.drain().catch(() => {});
    const endWatch = NotificationService.watchTokenRefresh(userId);
    return () => {
      clearTimeout(reminderTimer);
      endWatch();
    };
  }, [userId]);

  // Register this phone again if another device has replaced its push token. The profile is read again
  // whenever the app returns to the foreground.
  useEffect(() => {
    if (profile && AppState.currentState !== 'background')
      void NotificationService.restorePushToken(profile.id, profile.push_token);
  }, [profile]);

  /** Events whose new place or time was shown on this device. */
  const announcedEvents = useRef(new Set<unknown>());
  /** The weekly digest waits until the feed is visible, because its toast would cover the ticket scanner. */
  const deferredDigest = useRef<Partial<Notification> | null>(null);
  /** Shows one toast and plays one sound per notification; none if the content is already visible. */
  const showNotification = useEffectEvent((notification: Partial<Notification>) => {
    invalidateLists(notification, userId);
    const isEventChange = notification.type === 'event_changed';
    // A correction of an announced change is silent, except on devices that have shown the first version.
    const isCorrection = isEventChange && announcedEvents.current.has(notification.event_id);
    if ((notification.is_silent && !isCorrection) || isShownOnScreen(notification)) return;
    if (notification.type === 'missed_digest' && !(isFeedShown && isViewingTab())) {
      deferredDigest.current = notification;
      return;
    }
    if (isEventChange) announcedEvents.current.add(notification.event_id);
    const isAway = AppState.currentState === 'background';
    if (HAS_BACKGROUND_PUSH && isAway) return;
    if (!notification.is_silent) SoundFX.play(notificationSoundOf(notification.type));
    showToast(toastTextOf(notification), ...toastOptionsOf(notification));
    if (!isAway || notification.is_silent) return;
    const { id: notice_id, type, event_id, recipient_id } = notification;
    const data = {
      ...(notification.data as NotificationData | null),
      notice_id,
      type,
      event_id,
      recipient_id,
    };
    NotificationService.showBrowserNotification(notification.title, notification.body, data);
  });
  useEffect(() => {
    if (!userId) return;
    const endWatch = ownNotifications.watch(userId, {
      onRow: (notification, isNew) => isNew && showNotification(notification),
    });
    return () => {
      endWatch();
      deferredDigest.current = null;
    };
  }, [userId]);
  const showDeferredDigest = useEffectEvent(() => {
    const digest = deferredDigest.current;
    deferredDigest.current = null;
    if (digest) showNotification(digest);
  });
  useEffect(() => {
    if (!isFeedShown) return;
    showDeferredDigest();
    // Wait a microtask, because a form that closes shows its own toast right after, which has to come first.
    return watchVisibleScreen(() => queueMicrotask(showDeferredDigest));
  }, [isFeedShown]);
}
