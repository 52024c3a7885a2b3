import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTimeoutRef } from '../../../core/hooks/useTimeoutRef';
import type { ThreadMessage } from '../thread';

const ANNOUNCE_INTERVAL_MS = 15_000;

/**
 * Returns the text to announce. In rooms only the first message after a pause is read out; later ones are
 * counted.
 */
export function useAnnouncedText(isRoom: boolean, newest: ThreadMessage | undefined, text: string) {
  const [announcement, setAnnouncement] = useState('');
  const last = useRef(newest?.created_at ?? '');
  const unannouncedCount = useRef(0);
  const pause = useTimeoutRef();

  const endPause = () => {
    pause.current = undefined;
    // Clear the text: its writer may delete the message or switch to ghost mode.
    if (!unannouncedCount.current) return setAnnouncement('');
    setAnnouncement(
      `${unannouncedCount.current} new ${unannouncedCount.current === 1 ? 'message' : 'messages'}`,
    );
    unannouncedCount.current = 0;
    startPause();
  };
  const startPause = () => {
    pause.current = setTimeout(endPause, ANNOUNCE_INTERVAL_MS);
  };
  const onText = useEffectEvent(() => {
    // Removing the newest message makes an older one the last; don't announce it.
    if (!isRoom || !text || !newest || newest.created_at <= last.current) return;
    last.current = newest.created_at;
    if (pause.current) unannouncedCount.current++;
    else {
      setAnnouncement(text);
      startPause();
    }
  });
  useEffect(() => onText(), [text]);
  return isRoom ? announcement : text;
}
