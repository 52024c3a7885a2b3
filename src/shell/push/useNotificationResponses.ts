import { useEffect, useEffectEvent } from 'react';
import { createBufferedEvent } from '../../core/bufferedEvent';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { MessageManager } from '../../data/messages/messageManager';
import { SEND_FAILED } from '../../data/messages/sendMessage';
import { NotificationManager } from '../../data/notifications/notificationManager';
import { finishInBackground } from '../../device/appVisibility';
import { type PushResponse, watchPushResponses } from '../../device/push';
import { useAuth } from '../session/useAuth';
import { type NotificationData, type PushTarget, pushTargetOf } from './notificationContent';

export interface NotificationResponseOptions {
  /** Opens the target of a tapped notification. */
  onNavigate?: (target: PushTarget, data: NotificationData) => void;
  saveUnsentReply?: (
    userId: string,
    recipientId: string,
    reply: { id: string; body: string },
  ) => Promise<UnsentReply>;
}

/** A reply that is stored on the device while it is sent, because iOS may end the app before that. */
interface UnsentReply {
  discard: () => void;
  /** Queues a reply that was written offline, because an error message would go unseen on a locked phone. */
  sendLater: () => void;
}

/** Taps on notifications while the app is locked. They are handled after unlocking. */
const bufferedTaps = createBufferedEvent<NotificationData>();

/** Sends replies that the user writes in notifications, and opens tapped ones if `onNavigate` is set. */
export function useNotificationResponses({ onNavigate, saveUnsentReply }: NotificationResponseOptions) {
  const { user, loading } = useAuth();
  const userId = user?.id ?? null;

  const reply = async (recipientId: unknown, text: string) => {
    if (typeof recipientId !== 'string') return;
    if (!userId) return showToast('You are signed out, so your reply was not sent.', 'error');
    const id = newId();
    const unsentReply = await saveUnsentReply?.(userId, recipientId, { id, body: text });
    try {
      await MessageManager.send(userId, recipientId, text, { _pregenId: id });
      showToast('Reply sent! 💬', 'success');
    } catch (error) {
      const reason = (error as Error).message;
      if (unsentReply && reason === SEND_FAILED) {
        unsentReply.sendLater();
        return showToast('Your reply is not sent yet. It will be sent once you are connected.', 'warning');
      }
      showToast(`Could not send reply: ${reason}`, 'error');
    }
    unsentReply?.discard();
  };
  const handleResponse = useEffectEvent(({ reply: text, data }: PushResponse) => {
    const isForOtherUser = !!userId && !!data.recipient_id && data.recipient_id !== userId;
    if (isForOtherUser && (text || !data.event_id || data.rides_with))
      showToast('That Ping was for another account.', 'info');
    else if (text) finishInBackground(reply(data.sender_id, text));
    else {
      // Mark it as read: after a change, the backend notifies again only the users who have read it.
      if (userId && !isForOtherUser && typeof data.notice_id === 'string')
        void NotificationManager.markRead(data.notice_id);
      bufferedTaps.emit(data);
    }
  });

  // The app may have been started by this response, so wait until the session is known.
  const isKnown = userId !== null || !loading;
  useEffect(() => {
    if (isKnown) return watchPushResponses((response) => handleResponse(response));
  }, [isKnown]);

  const canOpen = !!onNavigate;
  const open = useEffectEvent((data: NotificationData) => onNavigate?.(...pushTargetOf(data)));
  useEffect(() => {
    if (canOpen) return bufferedTaps.watch((data) => open(data));
  }, [canOpen]);
}
