import { useEffect, useEffectEvent, useRef } from 'react';
import { AppState } from 'react-native';
import { tell } from '../../core/tell';
import { CheckinSync } from '../../data/events/door/checkinSync';
import { outdated } from '../../data/kit/outdated';
import { NotificationService } from '../../data/notifications/notificationService';
import { ownNotices } from '../../data/notifications/ownNotices';
import type { Notification } from '../../data/records';
import { whenBack } from '../../device/network/connection';
import { RINGS_WHILE_AWAY } from '../../device/push';
import { SoundFX } from '../../device/soundFx';
import { areChatsInFront, isConversationInFront, isEventInFront, isTabInFront, watchFront } from '../inFront';
import { useAuth } from '../session/useAuth';
import { mannerOf, type NoticeData, soundOf, textOf } from './tapped';
import { type PushAnswerOptions, usePushAnswers } from './usePushAnswers';

/** Today's events are called to mind when the start is over. */
const REMIND_MS = 6000;

/** What one does oneself: the screen has said it, and its words say what comes next. */
const OWN_DEEDS = ['booked', 'took_gig'];
/** The event's page itself tells what its team says, and who is on it no longer; not while it is held back. */
const TOLD_BY_PAGE = ['event_update', 'role_over'];

/** Whether the open screen says it too. */
function isOnScreen({ type = '', actor_id = null, event_id = null, data }: Partial<Notification>) {
  if (type === 'message') return areChatsInFront() || isConversationInFront(actor_id);
  if (TOLD_BY_PAGE.includes(type))
    return !(data as NoticeData | null)?.is_page_closed && isEventInFront(event_id);
  return OWN_DEEDS.includes(type);
}

/** An open conversation shows what is written there. */
const isBeingRead = ({ type, sender_id }: NoticeData) =>
  type === 'message' && typeof sender_id === 'string' && isConversationInFront(sender_id);

/** Whoever has their bookings or gigs open sees what the other side or support did. */
const ABOUT_BOOKINGS = [
  ...['booking', 'booked', 'booking_doubt', 'disputed', 'settled'],
  ...['gig_taken', 'took_gig', 'gig_off', 'gig_doubt'],
];

/** What a notice tells of has changed: open lists read it anew. */
function renewLists({ type = '', data }: Partial<Notification>, userId: string | null) {
  if (ABOUT_BOOKINGS.includes(type)) outdated('booking', { providerId: userId });
  if (!userId) return;
  if ((data as NoticeData | null)?.kind === 'club_invite') outdated('clubInvitation', { userId });
  else if (type === 'follow') outdated('profile', { userId });
  else if (type === 'gift') outdated('balances', { userId });
}

interface NotificationOptions extends PushAnswerOptions {
  /** The feed is the current tab. */
  isFeedShown: boolean;
}

/** Everything the app does with notices; called once, by the navigator. */
export function useNotifications({ isFeedShown, ...options }: NotificationOptions) {
  usePushAnswers(options);
  const { user, profile, loading } = useAuth();
  const userId = user?.id ?? null;

  useEffect(() => void NotificationService.setupHandler(isBeingRead), []);

  // Somebody may have signed out without a connection: the phone would ring for them on and on.
  const isGuest = !userId && !loading;
  useEffect(() => {
    if (!isGuest) return;
    const leave = () => void NotificationService.leavePhone().catch(() => {});
    leave();
    return whenBack(leave);
  }, [isGuest]);

  useEffect(() => {
    if (!userId) return;
    void SoundFX.init();
    void NotificationService.registerForPush(userId);
    const reminding = setTimeout(() => void NotificationService.sendEventDayNotifications(userId), REMIND_MS);
    CheckinSync.drain().catch(() => {});
    const endWatch = NotificationService.watchTokenRefresh(userId);
    return () => {
      clearTimeout(reminding);
      endWatch();
    };
  }, [userId]);

  // The profile is read whenever somebody comes back to the app, which may have been open here for days.
  useEffect(() => {
    if (profile && AppState.currentState !== 'background')
      void NotificationService.ringHere(profile.id, profile.push_token);
  }, [profile]);

  /** The events whose new place or hour was read here. */
  const toldPlans = useRef(new Set<unknown>());
  /** The weekly digest waits until the feed is in front: its toast would cover the scanner. */
  const deferredDigest = useRef<Partial<Notification> | null>(null);
  /** One notice, one toast and one sound; none for what is being read. */
  const hear = useEffectEvent((notice: Partial<Notification>) => {
    renewLists(notice, userId);
    const isPlan = notice.type === 'event_changed';
    // "At number 30, not 3" rings nobody again, but whoever has read the first word here goes by it.
    const isCorrection = isPlan && toldPlans.current.has(notice.event_id);
    if ((notice.is_silent && !isCorrection) || isOnScreen(notice)) return;
    if (notice.type === 'missed_digest' && !(isFeedShown && isTabInFront())) {
      deferredDigest.current = notice;
      return;
    }
    if (isPlan) toldPlans.current.add(notice.event_id);
    const isAway = AppState.currentState === 'background';
    if (RINGS_WHILE_AWAY && isAway) return;
    if (!notice.is_silent) SoundFX.play(soundOf(notice.type));
    tell(textOf(notice), ...mannerOf(notice));
    if (!isAway || notice.is_silent) return;
    const { id: notice_id, type, event_id, recipient_id } = notice;
    const data = { ...(notice.data as NoticeData | null), notice_id, type, event_id, recipient_id };
    NotificationService.showBrowserNotification(notice.title, notice.body, data);
  });
  useEffect(() => {
    if (!userId) return;
    const endWatch = ownNotices.watch(userId, { onRow: (notice, isNew) => isNew && hear(notice) });
    return () => {
      endWatch();
      deferredDigest.current = null;
    };
  }, [userId]);
  const hearDeferred = useEffectEvent(() => {
    const digest = deferredDigest.current;
    deferredDigest.current = null;
    if (digest) hear(digest);
  });
  useEffect(() => {
    if (!isFeedShown) return;
    hearDeferred();
    // A form that closes shows its own toast right after, which comes first.
    return watchFront(() => queueMicrotask(hearDeferred));
  }, [isFeedShown]);
}
