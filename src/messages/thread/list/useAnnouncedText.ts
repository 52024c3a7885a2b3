import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTimeoutRef } from '../../../core/hooks/useTimeoutRef';
import type { ThreadMessage } from '../thread';

const ANNOUNCE_INTERVAL_MS = 15_000;

/**
 * What a screen reader is told where many write: the first line after a pause is read out, those that follow it are
 * counted. Else a busy room would talk over everything.
 */
export function useAnnouncedText(isRoom: boolean, newest: ThreadMessage | undefined, text: string) {
  const [announcement, setAnnouncement] = useState('');
  const last = useRef(newest?.created_at ?? '');
  const unannouncedCount = useRef(0);
  const pause = useTimeoutRef();

  const endPause = () => {
    pause.current = undefined;
    // Who wrote it may hide or take it back: nothing of it stays.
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
    // One that was taken down leaves an older one as the newest.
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
