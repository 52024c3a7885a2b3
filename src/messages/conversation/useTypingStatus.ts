import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { openDirectChannel } from '../../data/messages/directChannel';
import type { DirectMessage } from '../../data/records';

/** Interval for repeating the typing status. */
const RESEND_INTERVAL_MS = 3000;
const TYPING_IDLE_MS = 1500;
/** Without an update for this time, the partner no longer counts as typing. */
const TYPING_TIMEOUT_MS = 5000;

/** Realtime channel to the partner's open conversation: typing status and copies of sent messages. */
export function useTypingStatus(
  userId: string,
  partnerId: string,
  /** False until the message request is accepted. */
  isOpen: boolean,
  /** A changed value rejoins the channel: Realtime checks permissions only on joining. */
  rejoinKey: number,
  onCopy: (message: DirectMessage) => void,
) {
  const [isPartnerTyping, setPartnerTyping] = useState(false);
  const channel = useRef<ReturnType<typeof openDirectChannel>>(undefined);
  /** Time when the typing status was last sent. */
  const lastSentAt = useRef(0);
  /** Typing status that was sent last. */
  const isTypingSent = useRef(false);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);
  const typingTimer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const showTyping = (isTyping: boolean) => {
    clearTimeout(typingTimer.current);
    setPartnerTyping(isTyping);
    if (isTyping) typingTimer.current = setTimeout(() => setPartnerTyping(false), TYPING_TIMEOUT_MS);
  };
  const report = (isTyping: boolean) => {
    clearTimeout(pause.current);
    if (isTyping) {
      pause.current = setTimeout(() => report(false), TYPING_IDLE_MS);
      if (Date.now() - lastSentAt.current < RESEND_INTERVAL_MS) return;
      lastSentAt.current = Date.now();
    } else if (!isTypingSent.current) return;
    isTypingSent.current = isTyping;
    channel.current?.sendTypingStatus(isTyping);
  };

  const onMessage = useEffectEvent((message: DirectMessage) => {
    showTyping(false);
    onCopy(message);
  });
  const onTyping = useEffectEvent(showTyping);
  const stop = useEffectEvent(() => {
    report(false);
    showTyping(false);
  });
  useEffect(() => {
    if (!isOpen) return;
    const openedChannel = openDirectChannel(userId, partnerId, {
      onMessage: (message) => onMessage(message),
      onTyping: (isTyping) => onTyping(isTyping),
    });
    channel.current = openedChannel;
    return () => {
      stop();
      openedChannel.close();
      channel.current = undefined;
    };
  }, [userId, partnerId, isOpen, rejoinKey]);

  return {
    isPartnerTyping,
    report,
    stopped: () => showTyping(false),
    copy: (message: DirectMessage) => channel.current?.send(message),
  };
}
