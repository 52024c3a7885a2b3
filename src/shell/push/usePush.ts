import { useEffect, useEffectEvent } from 'react';
import { AppState } from 'react-native';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { untilHeard } from '../../core/untilHeard';
import { CheckinSync } from '../../data/events/checkinQueue';
import { outdated } from '../../data/kit/outdated';
import { MessageManager, NOT_STORED } from '../../data/messages/messageManager';
import { NotificationManager } from '../../data/notifications/notificationManager';
import { NotificationService } from '../../data/notifications/notificationService';
import { ownNotices } from '../../data/notifications/ownNotices';
import type { Notification } from '../../data/records';
import { whenBack } from '../../device/connection';
import { finishUnseen } from '../../device/inSight';
import { type PushAnswer, RINGS_WHILE_AWAY, watchPushes } from '../../device/push';
import { SoundFX } from '../../device/soundFx';
import { areChatsInFront, isConversationInFront, isEventInFront } from '../inFront';
import { useAuth } from '../session/useAuth';
import { type NoticeData, type NoticeTarget, soundOf, textOf, whereTo } from './tapped';

/** Today's events are called to mind when the start is over. */
const REMIND_MS = 6000;

/** What one does oneself: the screen has said it, and its words say what comes next. */
const OWN_DEEDS = ['booked', 'took_gig'];

/** The event's page itself tells what its team says, and who is on it no longer; not while it is held back. */
const TOLD_BY_PAGE = ['event_update', 'role_over'];
const isToldByPage = ({ type, event_id, data }: Partial<Notification>) =>
  TOLD_BY_PAGE.includes(type ?? '') &&
  !(data as NoticeData | null)?.is_page_closed &&
  isEventInFront(event_id ?? null);

interface Options {
  /** Opens what a tapped notice is about. */
  onNavigate?: (target: NoticeTarget, data: NoticeData) => void;
  keepReply?: (
    userId: string,
    recipientId: string,
    reply: { id: string; body: string },
  ) => Promise<KeptReply>;
}

/** An answer that stays on the device while it is sent: an iPhone may end the app before it is out. */
interface KeptReply {
  letGo: () => void;
  /** For one typed without a connection: on a locked phone nobody reads that it failed. */
  sendLater: () => void;
}

/** An open conversation shows what is written there. */
const isBeingRead = ({ type, sender_id }: NoticeData) =>
  type === 'message' && typeof sender_id === 'string' && isConversationInFront(sender_id);

/** Whoever has their bookings or gigs open sees what the other side or support did. */
const ABOUT_BOOKINGS = ['booking', 'booked', 'booking_doubt', 'disputed', 'settled', 'gig_taken'];

/** Everything the app does with notices; called once, by the navigator. */
export function useNotifications(options: Options) {
  useAnswers(options);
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

  /** One notice, one toast and one sound; none for what is being read. */
  const hear = useEffectEvent((notice: Partial<Notification>) => {
    const isInvitation = (notice.data as NoticeData | null)?.kind === 'club_invite';
    if (userId && isInvitation) outdated('clubInvitation', { userId });
    else if (userId && notice.type === 'follow') outdated('profile', { userId });
    else if (ABOUT_BOOKINGS.includes(notice.type ?? '')) outdated('booking', { providerId: userId });
    else if (userId && notice.type === 'gift') outdated('balances', { userId });
    if (notice.is_silent || OWN_DEEDS.includes(notice.type ?? '')) return;
    if (notice.type === 'message' && (areChatsInFront() || isConversationInFront(notice.actor_id ?? null)))
      return;
    if (isToldByPage(notice)) return;
    const isAway = AppState.currentState === 'background';
    if (RINGS_WHILE_AWAY && isAway) return;
    SoundFX.play(soundOf(notice.type));
    tell(textOf(notice), 'info');
    if (!isAway) return;
    const { id: notice_id, type, event_id, recipient_id } = notice;
    const data = { ...(notice.data as NoticeData | null), notice_id, type, event_id, recipient_id };
    NotificationService.showBrowserNotification(notice.title, notice.body, data);
  });
  useEffect(() => {
    if (userId) return ownNotices.watch(userId, { onRow: (notice, isNew) => isNew && hear(notice) });
  }, [userId]);
}

/** What is tapped while the app is locked opens once it is unlocked. */
const taps = untilHeard<NoticeData>();

/** Sends what somebody writes under a notice, and opens what they tap where there is a way to it. */
export function useAnswers({ onNavigate, keepReply }: Options) {
  const { user, loading } = useAuth();
  const userId = user?.id ?? null;

  const reply = async (recipientId: unknown, text: string) => {
    if (typeof recipientId !== 'string' || !userId) return;
    const id = newId();
    const kept = await keepReply?.(userId, recipientId, { id, body: text });
    try {
      await MessageManager.send(userId, recipientId, text, { _pregenId: id });
      tell('Reply sent! 💬', 'success');
    } catch (error) {
      const why = (error as Error).message;
      if (kept && why === NOT_STORED) {
        kept.sendLater();
        return tell('Your reply is not sent yet. It goes out once you are connected.', 'warning');
      }
      tell(`Could not send reply: ${why}`, 'error');
    }
    kept?.letGo();
  };
  const answer = useEffectEvent(({ reply: text, data }: PushAnswer) => {
    const isOthers = !!userId && !!data.recipient_id && data.recipient_id !== userId;
    if (isOthers && (text || !data.event_id)) tell('That Ping was for another account.', 'info');
    else if (text) finishUnseen(reply(data.sender_id, text));
    else {
      // Whoever goes by what they have read is rung again when it changes.
      if (userId && !isOthers && typeof data.notice_id === 'string')
        void NotificationManager.markRead(data.notice_id);
      taps.put(data);
    }
  });

  // An answer that started the app waits until it is known who is here.
  const isKnown = userId !== null || !loading;
  useEffect(() => {
    if (isKnown) return watchPushes((given) => answer(given));
  }, [isKnown]);

  const canOpen = !!onNavigate;
  const open = useEffectEvent((data: NoticeData) => onNavigate?.(...whereTo(data)));
  useEffect(() => {
    if (canOpen) return taps.watch((data) => open(data));
  }, [canOpen]);
}
