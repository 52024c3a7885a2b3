import { useEffect, useEffectEvent } from 'react';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { untilHeard } from '../../core/untilHeard';
import { MessageManager } from '../../data/messages/messageManager';
import { NOT_STORED } from '../../data/messages/sendMessage';
import { NotificationManager } from '../../data/notifications/notificationManager';
import { finishUnseen } from '../../device/inSight';
import { type PushAnswer, watchPushes } from '../../device/push';
import { useAuth } from '../session/useAuth';
import { type NoticeData, type NoticeTarget, whereTo } from './tapped';

export interface PushAnswerOptions {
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

/** What is tapped while the app is locked opens once it is unlocked. */
const taps = untilHeard<NoticeData>();

/** Sends what somebody writes under a notice, and opens what they tap where there is a way to it. */
export function usePushAnswers({ onNavigate, keepReply }: PushAnswerOptions) {
  const { user, loading } = useAuth();
  const userId = user?.id ?? null;

  const reply = async (recipientId: unknown, text: string) => {
    if (typeof recipientId !== 'string') return;
    if (!userId) return tell('You are signed out, so your reply was not sent.', 'error');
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
    if (isOthers && (text || !data.event_id || data.rides_with))
      tell('That Ping was for another account.', 'info');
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
