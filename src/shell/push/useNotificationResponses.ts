import { useEffect, useEffectEvent } from 'react';
import { bufferedEvent } from '../../core/bufferedEvent';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { MessageManager } from '../../data/messages/messageManager';
import { SEND_FAILED } from '../../data/messages/sendMessage';
import { NotificationManager } from '../../data/notifications/notificationManager';
import { finishInBackground } from '../../device/appVisibility';
import { type PushResponse, watchPushResponses } from '../../device/push';
import { useAuth } from '../session/useAuth';
import { type NotificationData, type NotificationTarget, notificationTargetOf } from './notificationContent';

export interface NotificationResponseOptions {
  /** Opens what a tapped notice is about. */
  onNavigate?: (target: NotificationTarget, data: NotificationData) => void;
  saveUnsentReply?: (
    userId: string,
    recipientId: string,
    reply: { id: string; body: string },
  ) => Promise<UnsentReply>;
}

/** An answer that stays on the device while it is sent: an iPhone may end the app before it is out. */
interface UnsentReply {
  discard: () => void;
  /** For one typed without a connection: on a locked phone nobody reads that it failed. */
  sendLater: () => void;
}

/** What is tapped while the app is locked opens once it is unlocked. */
const bufferedTaps = bufferedEvent<NotificationData>();

/** Sends what somebody writes under a notice, and opens what they tap where there is a way to it. */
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
        return showToast('Your reply is not sent yet. It goes out once you are connected.', 'warning');
      }
      showToast(`Could not send reply: ${reason}`, 'error');
    }
    unsentReply?.discard();
  };
  const handleResponse = useEffectEvent(({ reply: text, data }: PushResponse) => {
    const isOthers = !!userId && !!data.recipient_id && data.recipient_id !== userId;
    if (isOthers && (text || !data.event_id || data.rides_with))
      showToast('That Ping was for another account.', 'info');
    else if (text) finishInBackground(reply(data.sender_id, text));
    else {
      // Whoever goes by what they have read is rung again when it changes.
      if (userId && !isOthers && typeof data.notice_id === 'string')
        void NotificationManager.markRead(data.notice_id);
      bufferedTaps.emit(data);
    }
  });

  // An answer that started the app waits until it is known who is here.
  const isKnown = userId !== null || !loading;
  useEffect(() => {
    if (isKnown) return watchPushResponses((response) => handleResponse(response));
  }, [isKnown]);

  const canOpen = !!onNavigate;
  const open = useEffectEvent((data: NotificationData) => onNavigate?.(...notificationTargetOf(data)));
  useEffect(() => {
    if (canOpen) return bufferedTaps.watch((data) => open(data));
  }, [canOpen]);
}
