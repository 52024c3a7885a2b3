import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTimer } from '../../../core/hooks/useTimer';
import type { ThreadMessage } from '../thread';

const PAUSE_MS = 15_000;

/**
 * What a screen reader is told where many write: the first line after a pause is read out, those that follow it are
 * counted. Else a busy room would talk over everything.
 */
export function useCalm(isRoom: boolean, newest: ThreadMessage | undefined, text: string) {
  const [told, setTold] = useState('');
  const last = useRef(newest?.created_at ?? '');
  const more = useRef(0);
  const pause = useTimer();

  const endPause = () => {
    pause.current = undefined;
    // Who wrote it may hide or take it back: nothing of it stays.
    if (!more.current) return setTold('');
    setTold(`${more.current} new ${more.current === 1 ? 'message' : 'messages'}`);
    more.current = 0;
    begin();
  };
  const begin = () => {
    pause.current = setTimeout(endPause, PAUSE_MS);
  };
  const hear = useEffectEvent(() => {
    // One that was taken down leaves an older one as the newest.
    if (!isRoom || !text || !newest || newest.created_at <= last.current) return;
    last.current = newest.created_at;
    if (pause.current) more.current++;
    else {
      setTold(text);
      begin();
    }
  });
  useEffect(() => hear(), [text]);
  return isRoom ? told : text;
}
