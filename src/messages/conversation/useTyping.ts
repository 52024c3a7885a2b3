import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { openFastCopies } from '../../data/messages/fastCopies';
import type { DirectMessage } from '../../data/records';

/** How often the partner is told that somebody still types. */
const AGAIN_MS = 3000;
const PAUSE_MS = 1500;
/** Who says nothing more has stopped. */
const SILENT_MS = 5000;

/** The quick road to the partner's open conversation: who types, and copies of what was stored just now. */
export function useTyping(
  userId: string,
  partnerId: string,
  /** Before they have let each other in, the road is closed. */
  isOpen: boolean,
  /** Another number closes the road and asks for it anew: the backend looks at rights when one joins, and not again. */
  asked: number,
  onCopy: (message: DirectMessage) => void,
) {
  const [isPartnerTyping, setTyping] = useState(false);
  const road = useRef<ReturnType<typeof openFastCopies>>(undefined);
  /** When it was said last that somebody types, and whether it still holds. */
  const told = useRef(0);
  const isTold = useRef(false);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);
  const silence = useRef<ReturnType<typeof setTimeout>>(undefined);

  const hear = (isTyping: boolean) => {
    clearTimeout(silence.current);
    setTyping(isTyping);
    if (isTyping) silence.current = setTimeout(() => setTyping(false), SILENT_MS);
  };
  const report = (isTyping: boolean) => {
    clearTimeout(pause.current);
    if (isTyping) {
      pause.current = setTimeout(() => report(false), PAUSE_MS);
      if (Date.now() - told.current < AGAIN_MS) return;
      told.current = Date.now();
    } else if (!isTold.current) return;
    isTold.current = isTyping;
    road.current?.sendTypingStatus(isTyping);
  };

  const onMessage = useEffectEvent((message: DirectMessage) => {
    hear(false);
    onCopy(message);
  });
  const onTyping = useEffectEvent(hear);
  const stop = useEffectEvent(() => {
    report(false);
    hear(false);
  });
  useEffect(() => {
    if (!isOpen) return;
    const opened = openFastCopies(userId, partnerId, {
      onMessage: (message) => onMessage(message),
      onTyping: (isTyping) => onTyping(isTyping),
    });
    road.current = opened;
    return () => {
      stop();
      opened.close();
      road.current = undefined;
    };
  }, [userId, partnerId, isOpen, asked]);

  return {
    isPartnerTyping,
    report,
    stopped: () => hear(false),
    copy: (message: DirectMessage) => road.current?.send(message),
  };
}
